/*
 * Prices a year's charitable gifts from IRAs for one state and merges the results into one
 * adjustment. The gifts are taken in the order given, because under an adopted cap each one leaves
 * less for its owner's next. `qcdEventAdjustment` prices a single gift: it first refuses what it
 * cannot answer, then adds back what the federal return excludes and the state does not. It keeps
 * no running total, so a caller that prices gifts one by one has to carry the remaining cap along.
 */
import type { StateQcdEvent } from '../qcdEventFacts.ts';
import type { StateQcdPolicy } from './records/stateRecord.ts';
import { addition, emptyLeafAdjustment, mergeLeafAdjustments, refusal } from './stateAdjustment.ts';
import type { StateLaw } from './stateLaw.ts';
import type { LegacyQcdFacts, StateAdjustment, StateTaxWarning } from './stateTaxTypes.ts';

/** The part of a state's policy on charitable gifts from an IRA that the rules read. */
export type DirectQcdPolicy = Pick<StateQcdPolicy, 'kind' | 'annualCap'>;

const UNKNOWN_POLICY: DirectQcdPolicy = { kind: 'unknown' };

/** An absent policy is an unknown one. */
export function resolveDirectQcdPolicy(
  packPolicy: StateQcdPolicy | DirectQcdPolicy | undefined,
): DirectQcdPolicy {
  return packPolicy ?? UNKNOWN_POLICY;
}

/**
 * Adds the part of the year's charitable gifts that a state taxes, though the federal return leaves
 * it out. If the state's treatment of a gift is not known, the gift only adds a warning.
 */
export function stateDirectQcdCollectionAdjustment({
  events,
  packPolicy,
  creditedGift,
}: {
  readonly events: readonly StateQcdEvent[];
  readonly packPolicy: StateQcdPolicy | DirectQcdPolicy | undefined;
  readonly creditedGift?: StateLaw['creditedGift'];
}): StateAdjustment {
  const policy = resolveDirectQcdPolicy(packPolicy);
  // Keyed by owner, and empty for an owner until their first gift is priced.
  const remainingCaps = new Map<string, number>();
  return mergeLeafAdjustments(
    events.map((event) => {
      const { ownerPersonId, priorAnnualQcdAmountUsed = 0 } = event;
      // The amount used earlier is read at an owner's first gift only; on later gifts it is
      // ignored. The fallback has to be `??`: with `||`, a spent cap of 0 would be filled up
      // again.
      const ownerCapRemaining =
        remainingCaps.get(ownerPersonId) ??
        Math.max(0, annualCapOf(policy) - priorAnnualQcdAmountUsed);
      const { adjustment, ownerCapConsumed } = qcdEventAdjustment({
        event,
        policy,
        ownerCapRemaining,
        creditedGift,
      });
      remainingCaps.set(ownerPersonId, Math.max(0, ownerCapRemaining - ownerCapConsumed));
      return adjustment;
    }),
  );
}

interface PricedEvent {
  readonly adjustment: StateAdjustment;
  /**
   * What the caller takes off the owner's cap. It is 0 for a refused gift, which leaves the cap to
   * the gifts after it.
   */
  readonly ownerCapConsumed: number;
}

export function qcdEventAdjustment({
  event,
  policy,
  ownerCapRemaining,
  creditedGift,
}: {
  readonly event: StateQcdEvent;
  readonly policy: DirectQcdPolicy;
  readonly ownerCapRemaining: number;
  readonly creditedGift?: StateLaw['creditedGift'];
}): PricedEvent {
  const withoutCap = (adjustment: StateAdjustment): PricedEvent => ({
    adjustment,
    ownerCapConsumed: 0,
  });
  // This has to come before `isDirectQcd`, which also turns split-interest gifts away and would
  // give them the other warning.
  if (isSplitInterest(event)) return withoutCap(refusal(SPLIT_INTEREST));
  if (!isDirectQcd(event)) return withoutCap(refusal(NOT_DIRECT));
  // The policy is checked before residency, so under an unknown policy even a nonresident's gift
  // gets a warning.
  if (policy.kind !== 'conforms' && policy.kind !== 'conformsWithAdoptedCap') {
    return withoutCap(refusal(POLICY_UNKNOWN));
  }
  if (event.residency === 'fullYearNonresident') return withoutCap(emptyLeafAdjustment());
  if (event.residency !== 'fullYearResident') return withoutCap(refusal(RESIDENCY_INCOMPLETE));

  const federalExcluded = Math.max(0, event.federalExcludedAmount);
  // `creditedGift` may replace the empty adjustment. The amount consumed limits no later gift in
  // the collection, as `annualCapOf` gives a conforming state an infinite cap.
  if (policy.kind === 'conforms') {
    return {
      adjustment: creditedGift?.(event) ?? emptyLeafAdjustment(),
      ownerCapConsumed: federalExcluded,
    };
  }
  const otherwiseTaxable = Math.max(0, event.otherwiseTaxableAmount ?? federalExcluded);
  // The smallest limit decides. With 3,000 excluded federally, 2,000 otherwise taxable and 1,000
  // of the cap left, the state excludes 1,000, adds 2,000 and uses up the cap.
  const stateExcluded = Math.min(otherwiseTaxable, federalExcluded, Math.max(0, ownerCapRemaining));
  return {
    adjustment: addition(federalExcluded - stateExcluded),
    ownerCapConsumed: stateExcluded,
  };
}

/** Builds an event from the only gift of a year, if the gift's own event is not known. */
export function eventOfSingleGift(facts: LegacyQcdFacts): StateQcdEvent {
  const { ownerPersonId, grossIraDistribution, directCharityTransfer, residency } = facts;
  const { federalExcludedAmount, federalTaxableAmount, federalBasisAllocated } = facts;
  const { splitInterest, priorAnnualQcdAmountUsed } = facts;
  // No `transactionKind` is set, so `isDirectQcd` accepts the gift if money went to the charity
  // and the interest is not split. Spreading `false` adds no key, so optional facts that are
  // absent stay absent.
  return {
    eventId: 'legacy-qcd',
    accountId: 'legacy-account',
    directTransfer: directCharityTransfer > 0,
    ownerPersonId,
    grossIraDistribution,
    directCharityTransfer,
    federalExcludedAmount,
    federalTaxableAmount,
    federalBasisAllocated,
    residency,
    ...(splitInterest !== undefined && { splitInterest }),
    ...(priorAnnualQcdAmountUsed !== undefined && { priorAnnualQcdAmountUsed }),
  };
}

/**
 * A capped policy without an amount has a cap of 0, so the whole federal exclusion is added back.
 */
function annualCapOf({ kind, annualCap = 0 }: DirectQcdPolicy): number {
  return kind === 'conformsWithAdoptedCap' ? annualCap : Number.POSITIVE_INFINITY;
}

export function isSplitInterest({ transactionKind, splitInterest }: StateQcdEvent): boolean {
  return transactionKind === 'splitInterest' || splitInterest === true;
}

export function isDirectQcd(event: StateQcdEvent): boolean {
  const { transactionKind = 'directQcd', directTransfer, directCharityTransfer } = event;
  return (
    transactionKind === 'directQcd' &&
    directTransfer &&
    directCharityTransfer > 0 &&
    !isSplitInterest(event)
  );
}

export const QCD_RULE = 'state-direct-qcd-conformity';

export const SPLIT_INTEREST: StateTaxWarning = {
  code: 'state-qcd-split-interest-refused',
  ruleId: QCD_RULE,
  message: 'Split-interest QCD remains a typed refusal; state policy is not applied.',
  missingFacts: ['supportedDirectQcdTransactionType'],
};
export const NOT_DIRECT: StateTaxWarning = {
  code: 'state-qcd-direct-transfer-required',
  ruleId: QCD_RULE,
  message:
    'State QCD adjustment requires a direct charity transfer; unsupported transaction kinds do not inherit direct-QCD policy.',
  missingFacts: ['directTransfer'],
};
const POLICY_UNKNOWN: StateTaxWarning = {
  code: 'state-qcd-policy-unknown',
  ruleId: QCD_RULE,
  message:
    'Exact state QCD result unavailable: direct-QCD conformity policy is unknown; federal exclusion is not silently carried as an exact state answer.',
  missingFacts: ['stateDirectQcdPolicy'],
};
export const RESIDENCY_INCOMPLETE: StateTaxWarning = {
  code: 'state-qcd-residency-incomplete',
  ruleId: QCD_RULE,
  message: 'State QCD allocation incomplete without full residency/date facts.',
  missingFacts: ['residency', 'transferDate'],
};
