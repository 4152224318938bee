import type { AcaCharacterizedAmount } from '../../../model/acaYearContracts.ts';
import type { AcaFigures, FederalPovertyLine, FplRegion } from '../../../params/lawPack.ts';
import type { EffectiveAcaYearContract } from './marketplaceContract.ts';

/** The published figures from which a coverage year's credit is computed. */
export interface AcaParameters {
  readonly federalPovertyLine: FederalPovertyLine;
  readonly aca: AcaFigures;
}

export type AcaMagiBlocker =
  | 'tax-exempt-interest-unknown'
  | 'foreign-exclusion-addback-unknown'
  | 'dependent-filing-status-unknown';

type TaxFamilyMember = EffectiveAcaYearContract['taxFamilyMembers'][number];

export interface AcaHouseholdIncome {
  /**
   * Below 0 if losses exceed income. It is not raised to 0, because losses offset what is added
   * back.
   */
  readonly federalAgi: number;
  readonly grossSocialSecurity: number;
  readonly taxableSocialSecurity: number;
  readonly taxExemptInterest: AcaCharacterizedAmount;
  readonly foreignExclusionAddback: AcaCharacterizedAmount;
  readonly dependents: readonly Pick<TaxFamilyMember, 'personId' | 'requiredToFile' | 'magi'>[];
}

export interface AcaMagiComponents {
  readonly federalAgi: number;
  readonly nontaxableSocialSecurity: number;
  readonly taxExemptInterest: number;
  readonly foreignExclusionAddback: number;
  readonly requiredFilerDependentMagi: number;
}

export interface AcaHouseholdMagi {
  /** Null if there are `blockers`. */
  readonly magi: number | null;
  readonly blockers: readonly AcaMagiBlocker[];
  readonly components: AcaMagiComponents;
  readonly dependents: readonly { readonly personId: string; readonly includedMagi: number }[];
}

/** The income by which the premium tax credit is measured (IRC § 36B(d)(2)). */
export function buildAcaHouseholdMagi(income: AcaHouseholdIncome): AcaHouseholdMagi {
  const { taxExemptInterest, foreignExclusionAddback } = income;
  const blockers: AcaMagiBlocker[] = [];
  if (taxExemptInterest.state === 'unknown') blockers.push('tax-exempt-interest-unknown');
  if (foreignExclusionAddback.state === 'unknown') {
    blockers.push('foreign-exclusion-addback-unknown');
  }
  if (income.dependents.some(({ requiredToFile }) => requiredToFile === 'unknown')) {
    blockers.push('dependent-filing-status-unknown');
  }
  const dependents = income.dependents.map(({ personId, requiredToFile, magi }) => ({
    personId,
    includedMagi: requiredToFile === 'required' ? Math.max(0, magi) : 0,
  }));
  const components = {
    federalAgi: income.federalAgi,
    nontaxableSocialSecurity: Math.max(
      0,
      income.grossSocialSecurity - income.taxableSocialSecurity,
    ),
    taxExemptInterest: taxExemptInterest.amount ?? 0,
    foreignExclusionAddback: foreignExclusionAddback.amount ?? 0,
    requiredFilerDependentMagi: dependents.reduce((sum, { includedMagi }) => sum + includedMagi, 0),
  };
  const magi = Object.values(components).reduce((sum, amount) => sum + amount, 0);
  return { magi: blockers.length > 0 ? null : Math.max(0, magi), blockers, components, dependents };
}

export function acaFederalPovertyLine(
  { federalPovertyLine }: Pick<AcaParameters, 'federalPovertyLine'>,
  householdSize: number,
  region: FplRegion = 'contiguous',
): number {
  const { firstPerson, perAdditionalPerson } = federalPovertyLine[region];
  return firstPerson + perAdditionalPerson * Math.max(0, householdSize - 1);
}

/**
 * Added to a percentage before it is rounded, because a floating-point error could otherwise turn
 * 150 into 149.
 */
const FLOAT_NOISE = 1e-9;

/** Whole percents count, and what is beyond them is dropped (26 CFR 1.36B-3(g)). */
export const acaWholeFplPct = (fplPct: number): number => Math.floor(fplPct + FLOAT_NOISE);

/** The part of its income, in percent, that a household is expected to pay for its coverage. */
export function acaApplicablePct(parameters: Pick<AcaParameters, 'aca'>, fplPct: number): number {
  return Math.round(interpolatedApplicablePct(parameters, fplPct) * 100 + FLOAT_NOISE) / 100;
}

function interpolatedApplicablePct({ aca }: Pick<AcaParameters, 'aca'>, fplPct: number): number {
  const { applicablePctBreakpoints: breakpoints, applicablePctBelowFirstBreakpoint } = aca;
  const next = breakpoints.findIndex((breakpoint) => fplPct <= breakpoint.fplPct);
  const above = breakpoints.at(next);
  const below = breakpoints[next - 1];
  if (above === undefined) return applicablePctBelowFirstBreakpoint;
  if (next === 0 && fplPct < above.fplPct) return applicablePctBelowFirstBreakpoint;
  if (next === -1 || below === undefined) return above.applicablePct;
  const way = (fplPct - below.fplPct) / (above.fplPct - below.fplPct);
  return below.applicablePct + (above.applicablePct - below.applicablePct) * way;
}

/** What a year's coverage costs a household after its credit. */
export interface AcaQuote {
  readonly fplPct: number;
  readonly expectedContribution: number;
  readonly credit: number;
  readonly netAnnualPremium: number;
  readonly grossEnrollmentPremium: number;
  readonly applicableSlcspPremium: number;
  readonly overCliff: boolean;
  readonly belowEligibilityFloor: boolean;
}

/**
 * Prices a year's coverage after its credit. `enrollmentPremiums` and `slcspBenchmarkPremiums`
 * contain the household's premiums for each month from January on.
 */
export function acaEconomicPremiumByMonth(
  parameters: AcaParameters,
  householdSize: number,
  magi: number,
  enrollmentPremiums: readonly number[],
  slcspBenchmarkPremiums: readonly number[],
  region: FplRegion = 'contiguous',
): AcaQuote {
  const { maxFplPctForCredit, minFplPctForCredit } = parameters.aca;
  const povertyLine = acaFederalPovertyLine(parameters, householdSize, region);
  const fplPct = (magi / povertyLine) * 100;
  const overCliff = fplPct > maxFplPctForCredit;
  const belowEligibilityFloor = fplPct < minFplPctForCredit;
  const hasCredit = !overCliff && !belowEligibilityFloor;
  const expected = hasCredit
    ? (acaApplicablePct(parameters, acaWholeFplPct(fplPct)) / 100) * magi
    : 0;

  let grossEnrollmentPremium = 0;
  let applicableSlcspPremium = 0;
  let credit = 0;
  for (const [month, premium] of enrollmentPremiums.entries()) {
    if (premium <= 0) continue;
    const benchmark = Math.max(0, slcspBenchmarkPremiums[month] ?? 0);
    grossEnrollmentPremium += premium;
    applicableSlcspPremium += benchmark;
    // However many months are covered, each bears a twelfth of the contribution.
    if (hasCredit) credit += Math.min(premium, Math.max(0, benchmark - expected / 12));
  }
  return {
    fplPct,
    expectedContribution: applicableSlcspPremium > 0 ? expected : 0,
    credit,
    netAnnualPremium: grossEnrollmentPremium - credit,
    grossEnrollmentPremium,
    applicableSlcspPremium,
    overCliff,
    belowEligibilityFloor,
  };
}
