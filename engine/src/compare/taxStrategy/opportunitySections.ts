/*
 * Turns one projected year of the proposal into the bracket, IRMAA and ACA sections of a view.
 * Figures that also stand elsewhere, in the year or in the comparison, are cross-checked first,
 * and a contradiction throws instead of giving a section. Missing optional data is no
 * contradiction: it gives a null section. The bracket section also recalculates the federal
 * return, since its marginal rate is the difference between a new calculation and the given one.
 */
import { isSameJson } from '../../foundation/canonicalJson.ts';
import { indexFederalTaxPack } from '../../params/indexing.ts';
import { packForYear } from '../../params/packForYear.ts';
import type { YearResult } from '../../projection/yearResult.ts';
import { computeFederalTax, federalTaxFigures } from '../../tax/federalIncomeTax.ts';
import { taxParameterFilingStatus } from '../../tax/filingStatus.ts';
import type { FederalTaxInput } from '../../tax/taxInput.ts';
import { TaxDocumentMismatchError } from './documentErrors.ts';
import type { ViewYear } from './opportunityViewSchema.ts';
import { EFFECTIVE_MARGINAL_RATE_PROBE_DOLLARS } from './storedFormat.ts';

/**
 * The members of a projected year that a view reads. If an optional one is missing, its section is
 * null.
 */
export type ProposalYear = Pick<
  YearResult,
  | 'year'
  | 'filingStatus'
  | 'magi'
  | 'tax'
  | 'irmaaTier'
  | 'irmaaSurcharge'
  | 'aca'
  | 'amt'
  | 'ltcgZeroHeadroom'
> &
  Partial<
    Pick<
      YearResult,
      | 'advisoryFederalTax'
      | 'irmaaLookbackMagi'
      | 'irmaaLookbackMagiSource'
      | 'irmaaLookbackMagiYear'
      | 'irmaaNextTierThreshold'
    >
  >;

/** The error for figures or actions that contradict each other or the comparison. */
export function viewMismatch(what: string): TaxDocumentMismatchError {
  return new TaxDocumentMismatchError(`buildTaxOpportunityView: ${what}`);
}

/** Where the year's income stands among the federal brackets, and what more of it would cost. */
export function buildBracketSection(
  projected: ProposalYear,
  comparedTaxExemptInterest: number | null,
): ViewYear['bracket'] {
  const { advisoryFederalTax } = projected;
  if (advisoryFederalTax === undefined) return null;
  const { input, detail } = advisoryFederalTax;
  // This has to pass before any figure is used. The marginal rate below subtracts the given total
  // tax from a new one, so a return that no longer recalculates to the same result would distort
  // it.
  checkFederalTax(projected, advisoryFederalTax, comparedTaxExemptInterest);

  const { ordinaryTaxable } = detail;
  const brackets = ordinaryBrackets(input);
  // Finds the first bracket that starts above the income; the one before it applies. The
  // comparison is strict, so an income on a boundary belongs to the higher bracket: 12,400 with
  // bounds 0, 12,400 and 50,400 finds index 2 and takes index 1. This relies on the bounds
  // ascending.
  const above = brackets.findIndex(({ lowerBound }) => lowerBound > ordinaryTaxable);
  // With no bracket above, -1 picks the last one. The maximum keeps an index of 0 from becoming
  // -1, which would pick the top bracket for the lowest income.
  const current = brackets.at(above === -1 ? -1 : Math.max(0, above - 1));
  if (current === undefined) throw viewMismatch(`year ${projected.year} has no tax brackets`);
  // The top bracket has no successor, so its ceiling is null, as is the space remaining in it.
  const bracketCeiling = brackets[brackets.indexOf(current) + 1]?.lowerBound ?? null;
  // Everything but ordinary income stays the same, so the difference in total tax is due to the
  // added dollars alone. The resulting rate can differ from the statutory one, for example when
  // the added dollars cross into the next bracket or are still covered by the deduction.
  const probed = federalTaxFigures({
    ...input,
    ordinaryIncome: input.ordinaryIncome + EFFECTIVE_MARGINAL_RATE_PROBE_DOLLARS,
  });
  return {
    taxableIncome: detail.taxableIncome,
    ordinaryTaxable,
    statutoryRatePct: current.ratePct,
    bracketCeiling,
    ordinarySpaceRemaining: bracketCeiling === null ? null : bracketCeiling - ordinaryTaxable,
    federalIncomeTaxMarginalRatePct:
      ((probed.totalTax - detail.totalTax) / EFFECTIVE_MARGINAL_RATE_PROBE_DOLLARS) * 100,
    excludes: ['irmaaSurcharge', 'acaPremiumTaxCredit', 'stateAndLocalTax'],
    zeroRateLtcgHeadroom: detail.zeroRateLtcgHeadroom,
  };
}

/**
 * Throws if the federal return contradicts its year or the comparison, or if recalculating it
 * changes the result.
 */
function checkFederalTax(
  { year, filingStatus, ltcgZeroHeadroom, amt }: ProposalYear,
  { input, detail }: YearResult['advisoryFederalTax'],
  comparedTaxExemptInterest: number | null,
): void {
  // The direct comparisons come before the recalculation, so that a simple contradiction is
  // reported by the name of its figure and not as drift.
  if (input.year !== year) {
    throw viewMismatch(
      `advisoryFederalTax year ${input.year} does not match YearResult year ${year}`,
    );
  }
  if (input.filingStatus !== filingStatus) {
    throw viewMismatch(
      `advisoryFederalTax filingStatus does not match YearResult for year ${year}`,
    );
  }
  if (detail.zeroRateLtcgHeadroom !== ltcgZeroHeadroom) {
    throw viewMismatch(
      `advisoryFederalTax zeroRateLtcgHeadroom does not match YearResult for year ${year}`,
    );
  }
  if (detail.alternativeMinimumTax !== amt) {
    throw viewMismatch(
      `advisoryFederalTax alternativeMinimumTax does not match YearResult amt for year ${year}`,
    );
  }
  // A null from the comparison means there is nothing to compare with. Interest missing from the
  // input counts as 0.
  if (
    comparedTaxExemptInterest !== null &&
    (input.taxExemptInterest ?? 0) !== comparedTaxExemptInterest
  ) {
    throw viewMismatch(`proposal year ${year} taxExemptInterest does not match comparison`);
  }
  // Compares the whole return, so a change in the tax calculation or its parameters that moves a
  // single figure is enough to refuse it.
  if (!isSameJson(computeFederalTax(input), detail)) {
    throw viewMismatch(`advisoryFederalTax detail drifted for year ${year}`);
  }
}

/**
 * The bounds are indexed with the scale of the return itself, or 1 if it has none. With another
 * scale they would not be comparable with its taxable income.
 */
function ordinaryBrackets({ year, filingStatus, inflationScale = 1 }: FederalTaxInput) {
  const { federalTax } = indexFederalTaxPack(packForYear(year).pack, inflationScale);
  return federalTax.brackets[taxParameterFilingStatus(filingStatus)];
}

/** How far the income that sets the year's Medicare surcharge is from the next tier. */
export function buildIrmaaSection(
  {
    year,
    irmaaTier,
    irmaaLookbackMagi: lookbackMagi,
    irmaaLookbackMagiSource: source,
    irmaaLookbackMagiYear: lookbackYear,
    irmaaNextTierThreshold: nextTierThreshold,
  }: ProposalYear,
  comparedTier: number | null,
): ViewYear['irmaa'] {
  // Undefined means that the projection gave no such figure. A null threshold is different: it
  // says that no higher tier exists, and the section is still built.
  if (
    lookbackMagi === undefined ||
    source === undefined ||
    lookbackYear === undefined ||
    nextTierThreshold === undefined
  ) {
    return null;
  }
  // The tier of the comparison takes precedence; the year's own is used only where the comparison
  // has none.
  const tier = comparedTier ?? irmaaTier;
  if (lookbackYear !== year - 1 && lookbackYear !== year - 2) {
    throw viewMismatch(`year ${year} irmaaLookbackMagiYear must be year-1 or year-2`);
  }
  if (nextTierThreshold !== null) {
    // A tier as high as the number of entries in the table is the top one, so a further threshold
    // would contradict it.
    if (tier >= packForYear(year).pack.medicare.irmaaTiers.length) {
      throw viewMismatch(`year ${year} irmaaNextTierThreshold requires tier below top`);
    }
    if (nextTierThreshold <= 0) {
      throw viewMismatch(`year ${year} irmaaNextTierThreshold must be positive`);
    }
    // Equality is accepted and gives a distance of 0. This check keeps the distance from becoming
    // negative.
    if (lookbackMagi > nextTierThreshold) {
      throw viewMismatch(`year ${year} irmaaLookbackMagi must not exceed irmaaNextTierThreshold`);
    }
  }
  return {
    lookbackMagi,
    source,
    lookbackYear,
    tier,
    nextTierThreshold,
    distanceToNextTier: nextTierThreshold === null ? null : nextTierThreshold - lookbackMagi,
  };
}

/**
 * Picks the members by name, because the schema of the view refuses unknown ones. The figures are
 * copied without a check here; the caller compares the number of years per readiness with the
 * comparison.
 */
export function buildAcaSection({ aca }: ProposalYear): ViewYear['aca'] {
  return aca === undefined
    ? null
    : {
        readiness: aca.readiness,
        cliffState: aca.cliffState,
        householdMagi: aca.householdMagi,
        fplPct: aca.fplPct,
        modeledAllowablePtc: aca.modeledAllowablePtc,
        economicNetPremium: aca.economicNetPremium,
      };
}
