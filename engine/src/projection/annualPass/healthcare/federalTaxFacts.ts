/*
 * Resolves the foreign income that a year's federal taxes add back: first the broad amount, then
 * the one for net investment income, which may fall back on the first. The broad amount comes from
 * the plan's row for the year and, where eligible, from the marketplace contract; if the two
 * differ, each is kept for its own use. Raw entries, sources and a support level travel with the
 * amounts, and the year takes the worse of the two levels.
 */
import { compareCodeUnits } from '../../../foundation/codeUnitOrder.ts';
import {
  type AnnualFederalTaxFacts,
  acaCompatibilitySourceQuality,
  acaLegacyForeignExclusionSourceKind,
  type BroadAnnualAmount,
  broadSourceQuality,
  type ForeignAddbackSourceQuality,
  type NiitAnnualAmount,
  niitSourceQuality,
} from '../../../model/annualFederalTaxFacts.ts';
import type { EffectiveAcaYearContract } from './marketplaceContract.ts';

export type FederalTaxSupport = 'characterized' | 'approximate' | 'nonActionable';
export type FederalTaxSupportCode =
  'broad-determinate-source-conflict' | 'niit-fallback-used-general-broad';
/**
 * 'unknown' is an entry that leaves the amount open, 'missing' is no entry at all. When nothing
 * else supplies an amount, the first makes the result 'nonActionable', the second only
 * 'approximate'.
 */
type RawState = 'known' | 'notApplicable' | 'unknown' | 'missing';

export interface AddbackSource {
  readonly role: 'general' | 'aca' | 'niit';
  readonly sourceKind: string;
  readonly quality: ForeignAddbackSourceQuality | 'legacyContract';
}

/** Foreign income that a tax return leaves out and some tests of income add back. */
export interface BroadAddback {
  /**
   * The raw fields keep what was entered before any fallback, so that a resolved 0 can still be
   * told from an entered one.
   */
  readonly rawGeneralState: RawState;
  readonly rawGeneralAmount: number | null;
  /**
   * 'ineligible' means that the contract was not consulted, even if there is one; its raw amount
   * is then null.
   */
  readonly rawAcaCompatibilityState: RawState | 'ineligible';
  readonly rawAcaCompatibilityAmount: number | null;
  /**
   * This and `acaHouseholdMagiAmount` differ only when `broadTreatment` is
   * 'generalAndAcaConflictSourceLocal'.
   */
  readonly generalFederalAmount: number;
  readonly acaHouseholdMagiAmount: number;
  readonly broadTreatment:
    | 'generalAndAcaConflictSourceLocal'
    | 'generalAndAcaAgree'
    | 'generalKnown'
    | 'generalNotApplicable'
    | 'activeAcaKnown'
    | 'activeAcaNotApplicable'
    | 'explicitUnknownFallback'
    | 'legacyZeroFallback';
  readonly broadSupport: FederalTaxSupport;
  readonly broadSupportCodes: readonly FederalTaxSupportCode[];
  readonly quality: AddbackSource['quality'] | 'missing';
  /**
   * The entries behind the result. An unknown general entry is listed only if no contract amount
   * replaces it.
   */
  readonly sources: readonly AddbackSource[];
}

/**
 * The foreign income that the net investment income tax adds back. It can be less than that of
 * `BroadAddback`.
 */
export interface NiitAddback {
  readonly rawState: RawState;
  readonly resolvedAmount: number;
  readonly niitTreatment:
    | 'exactProvided'
    | 'notApplicable'
    | 'explicitUnknownFallback'
    | 'legacyBroadFallback'
    | 'legacyZeroFallback';
  readonly niitSupport: FederalTaxSupport;
  readonly niitSupportCodes: readonly FederalTaxSupportCode[];
  readonly quality: AddbackSource['quality'] | 'missing';
  readonly sources: readonly AddbackSource[];
}

export interface AnnualFederalTaxFactsResolution {
  readonly year: number;
  readonly broad: BroadAddback;
  readonly niit: NiitAddback;
  readonly federalTaxSupport: FederalTaxSupport;
  readonly federalTaxSupportCodes: readonly FederalTaxSupportCode[];
}

export interface FederalTaxFactsYear {
  readonly annualFederalTaxFacts: AnnualFederalTaxFacts | undefined;
  readonly year: number;
  readonly acaContract: Pick<EffectiveAcaYearContract, 'foreignExclusionAddback'> | null;
  /** Whether the year has marketplace premiums, and an `acaContract` for them. */
  readonly acaGeneralTaxCompatibilityEligible: boolean;
}

/**
 * How much foreign income a year's taxes add back, from which entries, and how reliable these are.
 */
export function resolveAnnualFederalTaxFacts(
  facts: FederalTaxFactsYear,
): AnnualFederalTaxFactsResolution {
  // The first row for the year wins. Without a row, both entries are undefined and resolve as
  // missing.
  const row = facts.annualFederalTaxFacts?.foreignIncomeAdjustments.find(
    ({ year }) => year === facts.year,
  );
  // The broad amount has to be resolved first, since the investment income entry may fall back on
  // it.
  const broad = resolveBroad(row?.foreignExclusionAddback, facts);
  const niit = resolveNiit(row?.niitSection911A1NetAddback, broad);
  const { broadSupport, broadSupportCodes } = broad;
  return {
    year: facts.year,
    broad,
    niit,
    federalTaxSupport: worseSupport(broadSupport, niit.niitSupport),
    federalTaxSupportCodes: [...broadSupportCodes, ...niit.niitSupportCodes].sort(compareCodeUnits),
  };
}

function resolveBroad(
  general: BroadAnnualAmount | undefined,
  { acaContract, acaGeneralTaxCompatibilityEligible }: FederalTaxFactsYear,
): BroadAddback {
  // Dropping an ineligible contract here keeps it from causing a conflict: with 12,000 in the plan
  // and 10,000 in such a contract, both uses get 12,000.
  const aca = acaGeneralTaxCompatibilityEligible ? acaContract?.foreignExclusionAddback : undefined;
  const raw = {
    rawGeneralState: general?.state ?? 'missing',
    rawGeneralAmount: general?.amount ?? null,
    rawAcaCompatibilityState: acaGeneralTaxCompatibilityEligible
      ? (aca?.state ?? 'missing')
      : 'ineligible',
    rawAcaCompatibilityAmount: aca?.amount ?? null,
  } as const;
  // An unknown entry counts as not stated, so the other source can step in. 'notApplicable' does
  // count as stated, with an amount of zero.
  const stated = general?.state === 'unknown' ? undefined : general;
  const contracted = aca?.state === 'unknown' ? undefined : aca;

  // Defaults for the cases without a conflict. They are spread before the specific fields, so a
  // case that names its own `sources` replaces the empty list.
  const none = { broadSupportCodes: [], sources: [] };
  if (stated && contracted) {
    const generalFederalAmount = stated.amount ?? 0;
    const acaHouseholdMagiAmount = contracted.amount ?? 0;
    // The comparison is exact, with no tolerance for rounding. 'notApplicable' has a null amount
    // and so agrees with a known 0, whereas 12,000 against 10,000 is a conflict in which each
    // amount stays with its own use.
    const agrees = generalFederalAmount === acaHouseholdMagiAmount;
    return {
      ...raw,
      generalFederalAmount,
      acaHouseholdMagiAmount,
      broadTreatment: agrees ? 'generalAndAcaAgree' : 'generalAndAcaConflictSourceLocal',
      broadSupport: agrees ? 'characterized' : 'nonActionable',
      broadSupportCodes: agrees ? [] : ['broad-determinate-source-conflict'],
      quality: broadSourceQuality(stated),
      sources: [generalSource(stated), acaSource(contracted.state)],
    };
  }
  // The contract is absent, ineligible or unknown here, so the plan's amount serves both uses.
  if (stated) {
    return {
      ...raw,
      ...none,
      ...sameForBoth(stated.amount ?? 0),
      broadTreatment: stated.state === 'known' ? 'generalKnown' : 'generalNotApplicable',
      broadSupport: 'characterized',
      quality: broadSourceQuality(stated),
      sources: [generalSource(stated)],
    };
  }
  // The plan's entry is missing or unknown here, so the contract's amount also serves the general
  // taxes: a contract with 7,000 gives 7,000 for both.
  if (contracted) {
    const source = acaSource(contracted.state);
    return {
      ...raw,
      ...none,
      ...sameForBoth(contracted.amount ?? 0),
      broadTreatment: contracted.state === 'known' ? 'activeAcaKnown' : 'activeAcaNotApplicable',
      broadSupport: 'characterized',
      quality: source.quality,
      sources: [source],
    };
  }
  // Only an unknown entry gets this far. It counts as zero, but the result is marked
  // 'nonActionable' because the plan itself says that the amount is open.
  if (general) {
    return {
      ...raw,
      ...none,
      ...sameForBoth(0),
      broadTreatment: 'explicitUnknownFallback',
      broadSupport: 'nonActionable',
      quality: 'unresolved',
      sources: [generalSource(general)],
    };
  }
  // The plan has no entry, and the contract gives no amount. An unknown contract also ends here if
  // the plan has no entry, and is then visible only in `rawAcaCompatibilityState`.
  return {
    ...raw,
    ...none,
    ...sameForBoth(0),
    broadTreatment: 'legacyZeroFallback',
    broadSupport: 'approximate',
    quality: 'missing',
  };
}

const sameForBoth = (amount: number) => ({
  generalFederalAmount: amount,
  acaHouseholdMagiAmount: amount,
});

const generalSource = (amount: BroadAnnualAmount): AddbackSource => ({
  role: 'general',
  sourceKind: amount.provenance.sourceKind,
  quality: broadSourceQuality(amount),
});

const acaSource = (state: 'known' | 'notApplicable'): AddbackSource => ({
  role: 'aca',
  sourceKind: acaLegacyForeignExclusionSourceKind,
  quality: acaCompatibilitySourceQuality(state),
});

/**
 * Prefers the investment income entry and otherwise borrows the broad result's general amount,
 * never the one for marketplace income.
 */
function resolveNiit(
  amount: NiitAnnualAmount | undefined,
  { generalFederalAmount }: BroadAddback,
): NiitAddback {
  // The code is reported for both fallbacks, even if the borrowed amount is zero.
  const fallback = {
    resolvedAmount: generalFederalAmount,
    niitSupportCodes: ['niit-fallback-used-general-broad'],
  } as const;
  // A missing entry is at best 'approximate', however well the broad amount is supported. A
  // borrowed 12,000 is 'legacyBroadFallback', a borrowed 0 'legacyZeroFallback'.
  if (amount === undefined) {
    return {
      ...fallback,
      rawState: 'missing',
      niitTreatment: generalFederalAmount > 0 ? 'legacyBroadFallback' : 'legacyZeroFallback',
      niitSupport: 'approximate',
      quality: 'missing',
      sources: [],
    };
  }
  const quality = niitSourceQuality(amount);
  const told = {
    rawState: amount.state,
    quality,
    sources: [{ role: 'niit', sourceKind: amount.provenance.sourceKind, quality }],
  } as const;
  if (amount.state === 'unknown') {
    return {
      ...fallback,
      ...told,
      niitTreatment: 'explicitUnknownFallback',
      niitSupport: 'nonActionable',
    };
  }
  // The entry's own statement wins even against a larger broad amount: 'notApplicable' gives 0
  // although the broad amount may be 12,000.
  return {
    ...told,
    resolvedAmount: amount.amount ?? 0,
    niitTreatment: amount.state === 'known' ? 'exactProvided' : 'notApplicable',
    niitSupport: 'characterized',
    niitSupportCodes: [],
  };
}

/**
 * Ordered from best to worst. `worseSupport` compares positions in this list, so a new level must
 * be put in its proper place.
 */
const SUPPORTS: readonly FederalTaxSupport[] = ['characterized', 'approximate', 'nonActionable'];

const worseSupport = (a: FederalTaxSupport, b: FederalTaxSupport): FederalTaxSupport =>
  SUPPORTS.indexOf(a) > SUPPORTS.indexOf(b) ? a : b;
