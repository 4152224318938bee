import type { PensionSourceKind } from '../model/pensionStateEligibility.ts';
import type { CharacterizedPensionPayment } from './retirementDistributionFacts.ts';

/** A benefit that the Railroad Retirement Act paid a person in a year. */
export interface RailroadBenefit {
  readonly ownerPersonId: string;
  /** Tier 1 stands in for Social Security. */
  readonly kind: 'tier1' | 'tier2' | 'otherRra';
  readonly grossAmount: number;
  /** Absent: unknown. */
  readonly federallyIncludedAmount?: number;
}

interface RetirementPayment {
  readonly sourceKind: PensionSourceKind;
  readonly ownerPersonId: string;
  readonly grossDistribution?: number;
  readonly federallyIncludedAmount?: number;
}

/** The railroad benefits of a year. Undefined, so unknown, when one of them has no valid amount. */
export function deriveAnnualStateRailroadBenefits(
  pension: { readonly characterizedRetirementDistributions: readonly PensionPayment[] },
  additionalEvents: readonly RetirementPayment[] = [],
): RailroadBenefit[] | undefined {
  const benefits: RailroadBenefit[] = [];
  const pensions = pension.characterizedRetirementDistributions.map(paidInFull);
  for (const payment of [...pensions, ...additionalEvents]) {
    const kind = RAILROAD_KINDS[payment.sourceKind];
    if (kind === undefined) continue;
    const { ownerPersonId, grossDistribution: grossAmount, federallyIncludedAmount } = payment;
    if (grossAmount === undefined || !Number.isFinite(grossAmount) || grossAmount < 0) {
      return undefined;
    }
    benefits.push({
      ownerPersonId,
      kind,
      grossAmount,
      ...(federallyIncludedAmount !== undefined && { federallyIncludedAmount }),
    });
  }
  return benefits;
}

type PensionPayment = Pick<
  CharacterizedPensionPayment,
  'source' | 'ownerPersonId' | 'federallyIncludedAmount'
>;

/** A pension counts as taxable in full, so the included amount is also the amount paid. */
function paidInFull({ source, ownerPersonId, federallyIncludedAmount }: PensionPayment) {
  return {
    sourceKind: source,
    ownerPersonId,
    grossDistribution: federallyIncludedAmount,
    federallyIncludedAmount,
  };
}

const RAILROAD_KINDS: { readonly [Source in PensionSourceKind]?: RailroadBenefit['kind'] } = {
  railroadTier1: 'tier1',
  railroadTier2: 'tier2',
  railroadRetirementAct: 'otherRra',
};
