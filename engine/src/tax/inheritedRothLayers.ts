import type { InheritedRothConversionLayer } from '../model/inheritedRothPools.ts';
import { parseCivilIsoDate } from '../params/civilDates.ts';
import { isNonNegativeNumber } from './amounts.ts';

/** What one person's Roth IRAs from one decedent hold, as far as it decides the tax. */
export interface InheritedRothFacts {
  readonly beneficiaryId: string;
  readonly decedentId: string;
  readonly decedentFirstRothContributionTaxYear: number | 'unknown';
  readonly remainingRegularContributionBasis: number | 'unknown';
  /** Oldest first. Empty if no converted money is left. */
  readonly conversionLayers: readonly ConversionLayer[] | 'unknown';
  readonly priorDistributionsConsumedAmount: number;
  /** The day as of which the amounts were established. */
  readonly basisAsOfDate: string;
}

type ConversionLayer = Readonly<InheritedRothConversionLayer>;

/** The Roth basis that a spouse takes over by treating the inherited IRAs as their own. */
export interface OwnerRothBasis {
  readonly contributionBasis: number;
  readonly conversionLayers: readonly {
    readonly year: number;
    readonly amount: number;
    readonly taxableAmount: number;
  }[];
}

export type InheritedRothRefusal = 'unknownClockOrBasis' | 'inconsistentOrNegativeBasis';

type UnsupportedReason = InheritedRothRefusal | 'spouseOwnerTreatmentUsesOwnerRules';

export type InheritedRothTaxCharacter =
  | ({
      readonly status: 'characterized';
      /** Whether the decedent's five years have passed, so that nothing is taxed. */
      readonly qualified: boolean;
      readonly ordinaryIncome: number;
      /** A payment after the owner's death is never early: IRC § 72(t)(2)(A)(ii). */
      readonly earlyDistributionAdditionalTax: 0;
      readonly ownerRothBasisHandoff: null;
    } & PoolAmounts)
  | {
      readonly status: 'unsupported';
      readonly reason: UnsupportedReason;
      readonly ordinaryIncome: null;
      readonly earlyDistributionAdditionalTax: null;
      readonly ownerRothBasisHandoff: OwnerRothBasis | null;
    };

/** The figures of the pool after a distribution. */
type PoolAmounts = Pick<
  InheritedRothFacts,
  'remainingRegularContributionBasis' | 'conversionLayers' | 'priorDistributionsConsumedAmount'
>;

export interface InheritedRothDistribution {
  readonly facts: InheritedRothFacts;
  readonly distributionCalendarYear: number;
  readonly distributionAmount: number;
  readonly spouseOwnerTreatmentBegun: boolean;
}

/**
 * IRC § 408A(d)(2)(B). By Treas. Reg. § 1.408A-6, A-7, the owner's death does not restart the five
 * years.
 */
const QUALIFICATION_YEARS = 5;

/**
 * Says how a distribution from inherited Roth IRAs is taxed, and what it leaves. Until the
 * decedent's five years have passed, regular contributions come out first, then conversions, the
 * oldest first; only what goes beyond them is income.
 */
export function evaluateInheritedRothDistributionTaxCharacter({
  facts,
  distributionCalendarYear,
  distributionAmount,
  spouseOwnerTreatmentBegun,
}: InheritedRothDistribution): InheritedRothTaxCharacter {
  if (spouseOwnerTreatmentBegun) {
    const handoff = inheritedRothFactsToOwnerRothBasis(facts);
    return 'reason' in handoff
      ? unsupported(handoff.reason)
      : unsupported('spouseOwnerTreatmentUsesOwnerRules', handoff);
  }
  const {
    decedentFirstRothContributionTaxYear: firstYear,
    remainingRegularContributionBasis: basis,
    conversionLayers: layers,
  } = facts;
  if (
    !isYear(distributionCalendarYear) ||
    !isNonNegativeNumber(distributionAmount) ||
    !isConsistentPool(facts)
  ) {
    return unsupported('inconsistentOrNegativeBasis');
  }
  if (firstYear === 'unknown') return unsupported('unknownClockOrBasis');
  if (!isYear(firstYear)) return unsupported('inconsistentOrNegativeBasis');

  const priorDistributionsConsumedAmount =
    facts.priorDistributionsConsumedAmount + distributionAmount;
  if (distributionCalendarYear >= firstYear + QUALIFICATION_YEARS) {
    return {
      ...CHARACTERIZED,
      qualified: true,
      ordinaryIncome: 0,
      remainingRegularContributionBasis: basis,
      conversionLayers: layers,
      priorDistributionsConsumedAmount,
    };
  }
  if (basis === 'unknown' || layers === 'unknown') return unsupported('unknownClockOrBasis');

  const beyondBasis = Math.max(0, distributionAmount - basis);
  const { remainingLayers, consumed } = consumeConversionLayersFifo(layers, beyondBasis);
  return {
    ...CHARACTERIZED,
    qualified: false,
    ordinaryIncome: beyondBasis - consumed,
    remainingRegularContributionBasis: Math.max(0, basis - distributionAmount),
    conversionLayers: remainingLayers,
    priorDistributionsConsumedAmount,
  };
}

const CHARACTERIZED = {
  status: 'characterized',
  earlyDistributionAdditionalTax: 0,
  ownerRothBasisHandoff: null,
} as const;

function unsupported(
  reason: UnsupportedReason,
  ownerRothBasisHandoff: OwnerRothBasis | null = null,
): InheritedRothTaxCharacter {
  return {
    status: 'unsupported',
    reason,
    ordinaryIncome: null,
    earlyDistributionAdditionalTax: null,
    ownerRothBasisHandoff,
  };
}

/** What a spouse who treats the IRAs as their own takes over into their own Roth basis. */
export function inheritedRothFactsToOwnerRothBasis(
  facts: InheritedRothFacts,
): OwnerRothBasis | { readonly status: 'unsupported'; readonly reason: InheritedRothRefusal } {
  const {
    decedentFirstRothContributionTaxYear: firstYear,
    remainingRegularContributionBasis: contributionBasis,
    conversionLayers: layers,
  } = facts;
  if (firstYear === 'unknown' || contributionBasis === 'unknown' || layers === 'unknown') {
    return { status: 'unsupported', reason: 'unknownClockOrBasis' };
  }
  if (!isYear(firstYear) || !isConsistentPool(facts)) {
    return { status: 'unsupported', reason: 'inconsistentOrNegativeBasis' };
  }
  return {
    contributionBasis,
    conversionLayers: layers.map(({ conversionTaxYear, remainingAmount, taxableAmount }) => ({
      year: conversionTaxYear,
      amount: remainingAmount,
      taxableAmount,
    })),
  };
}

function isConsistentPool(facts: InheritedRothFacts): boolean {
  const { remainingRegularContributionBasis: basis, conversionLayers: layers } = facts;
  return (
    (basis === 'unknown' || isNonNegativeNumber(basis)) &&
    (layers === 'unknown' || layersAreValid(layers)) &&
    isNonNegativeNumber(facts.priorDistributionsConsumedAmount) &&
    parseCivilIsoDate(facts.basisAsOfDate) !== null
  );
}

/** Whether the layers have valid amounts, with the oldest first and at most one for each year. */
export function layersAreValid(layers: readonly ConversionLayer[]): boolean {
  return layers.every(
    ({ conversionTaxYear, remainingAmount, taxableAmount }, index) =>
      isYear(conversionTaxYear) &&
      isNonNegativeNumber(remainingAmount) &&
      isNonNegativeNumber(taxableAmount) &&
      taxableAmount <= remainingAmount &&
      conversionTaxYear > (layers[index - 1]?.conversionTaxYear ?? -1),
  );
}

/** Within a layer, the part taxed at conversion comes out first: Treas. Reg. § 1.408A-6, A-8. */
export function consumeConversionLayersFifo(
  layers: readonly ConversionLayer[],
  amount: number,
): { readonly remainingLayers: readonly ConversionLayer[]; readonly consumed: number } {
  const remainingLayers: ConversionLayer[] = [];
  let toConsume = amount;
  for (const layer of layers) {
    if (toConsume <= 0) {
      remainingLayers.push(layer);
      continue;
    }
    const taken = Math.min(toConsume, layer.remainingAmount);
    toConsume -= taken;
    if (taken === layer.remainingAmount) continue;
    remainingLayers.push({
      ...layer,
      remainingAmount: layer.remainingAmount - taken,
      taxableAmount: Math.max(0, layer.taxableAmount - taken),
    });
  }
  return { remainingLayers, consumed: amount - toConsume };
}

function isYear(value: number): boolean {
  return Number.isInteger(value) && value >= 0;
}
