import type { StateQcdPolicy } from '../../params/state/stateRecord.ts';
import type { NjIraOwnerPool } from '../hsaAndNjIraYearFacts.ts';
import { optionalKnownMoney } from '../knownMoney.ts';
import type { StateQcdEvent } from '../qcdEventFacts.ts';
import { addition, emptyLeafAdjustment, mergeLeafAdjustments, refusal } from './stateAdjustment.ts';
import { newJerseyWorksheetCTaxableAmount } from './states/newJerseyIra.ts';
import type { LegacyQcdFacts, StateAdjustment, StateTaxWarning } from './stateTaxTypes.ts';

/** A state's policy on charitable gifts from an IRA, as the rules apply it. */
export type DirectQcdPolicy = Pick<
  StateQcdPolicy,
  'kind' | 'annualCap' | 'charitableCreditAdjustment'
>;

const UNKNOWN_POLICY: DirectQcdPolicy = { kind: 'unknown' };

/** An absent policy is an unknown one. */
export function resolveDirectQcdPolicy(
  packPolicy: StateQcdPolicy | DirectQcdPolicy | undefined,
): DirectQcdPolicy {
  return packPolicy ?? UNKNOWN_POLICY;
}

/** What a state taxes of the year's charitable gifts that the federal return leaves out. */
export function stateDirectQcdCollectionAdjustment({
  events,
  packPolicy,
  njPools = [],
}: {
  readonly events: readonly StateQcdEvent[];
  readonly packPolicy: StateQcdPolicy | DirectQcdPolicy | undefined;
  readonly njPools?: readonly NjIraOwnerPool[] | undefined;
}): StateAdjustment {
  if (events.length === 0) return emptyLeafAdjustment();
  const policy = resolveDirectQcdPolicy(packPolicy);
  const poolOf = (ownerPersonId: string) =>
    njPools.find((pool) => pool.ownerPersonId === ownerPersonId);
  if (policy.kind === 'noGeneralFederalExclusion') {
    const byOwner = Map.groupBy(events, ({ ownerPersonId }) => ownerPersonId);
    return mergeLeafAdjustments(
      [...byOwner].flatMap(([owner, gifts]) => newJerseyOwnerAdjustments(gifts, poolOf(owner))),
    );
  }
  const remainingCaps = new Map<string, number>();
  return mergeLeafAdjustments(
    events.map((event) => {
      const { ownerPersonId, priorAnnualQcdAmountUsed = 0 } = event;
      const ownerCapRemaining =
        remainingCaps.get(ownerPersonId) ??
        Math.max(0, annualCapOf(policy) - priorAnnualQcdAmountUsed);
      const { adjustment, ownerCapConsumed } = qcdEventAdjustment({
        event,
        policy,
        ownerCapRemaining,
        njPool: poolOf(ownerPersonId),
      });
      remainingCaps.set(ownerPersonId, Math.max(0, ownerCapRemaining - ownerCapConsumed));
      return adjustment;
    }),
  );
}

interface PricedEvent {
  readonly adjustment: StateAdjustment;
  readonly ownerCapConsumed: number;
}

export function qcdEventAdjustment({
  event,
  policy,
  ownerCapRemaining,
  njPool,
}: {
  readonly event: StateQcdEvent;
  readonly policy: DirectQcdPolicy;
  readonly ownerCapRemaining: number;
  readonly njPool?: NjIraOwnerPool | undefined;
}): PricedEvent {
  const withoutCap = (adjustment: StateAdjustment): PricedEvent => ({
    adjustment,
    ownerCapConsumed: 0,
  });
  if (isSplitInterest(event)) return withoutCap(refusal(SPLIT_INTEREST));
  if (!isDirectQcd(event)) return withoutCap(refusal(NOT_DIRECT));
  if (policy.kind === 'unknown') return withoutCap(refusal(POLICY_UNKNOWN));
  if (event.residency === 'fullYearNonresident') return withoutCap(emptyLeafAdjustment());
  if (event.residency !== 'fullYearResident') return withoutCap(refusal(RESIDENCY_INCOMPLETE));

  const federalExcluded = Math.max(0, event.federalExcludedAmount);
  switch (policy.kind) {
    case 'conforms': {
      if (policy.charitableCreditAdjustment === 'coveredCreditAddback') {
        const claimed = event.kansasCoveredCharitableCreditClaimed;
        if (claimed === undefined) return withoutCap(refusal(KANSAS_CREDIT_UNKNOWN));
        if (claimed) return withoutCap(addition(federalExcluded));
      }
      return { adjustment: emptyLeafAdjustment(), ownerCapConsumed: federalExcluded };
    }
    case 'conformsWithAdoptedCap': {
      const otherwiseTaxable = Math.max(0, event.otherwiseTaxableAmount ?? federalExcluded);
      const stateExcluded = Math.min(
        otherwiseTaxable,
        federalExcluded,
        Math.max(0, ownerCapRemaining),
      );
      return {
        adjustment: addition(federalExcluded - stateExcluded),
        ownerCapConsumed: stateExcluded,
      };
    }
    case 'noGeneralFederalExclusion': {
      if (njPool === undefined) return withoutCap(refusal(POOL_MISSING));
      const worksheet = newJerseyWorksheetCTaxableAmount({
        pool: njPool,
        correspondingGrossDistributions: Math.max(0, event.directCharityTransfer),
      });
      const { stateTaxableIraAmount: taxable, warnings } = worksheet;
      if (warnings.length > 0 || taxable === undefined) {
        return withoutCap({ taxableIncomeDelta: 0, taxCredit: 0, warnings });
      }
      return withoutCap(addition(taxable - Math.max(0, event.federalTaxableAmount)));
    }
  }
}

/** The same for callers that know only one gift, and no event of it. */
export function stateDirectQcdAdjustment(
  facts: LegacyQcdFacts,
  packPolicy: StateQcdPolicy | undefined,
): StateAdjustment {
  const policy = resolveDirectQcdPolicy(packPolicy);
  const event: StateQcdEvent = {
    ...giftOf(facts),
    eventId: 'legacy-qcd',
    accountId: 'legacy-account',
    directTransfer: facts.directCharityTransfer > 0,
  };
  if (policy.kind !== 'noGeneralFederalExclusion') {
    return stateDirectQcdCollectionAdjustment({ events: [event], packPolicy: policy });
  }
  const pool = legacyPoolOf(facts);
  if (pool === undefined && facts.stateBasisFactsKnown === true) {
    return newJerseyLegacyAdjustment(facts);
  }
  return stateDirectQcdCollectionAdjustment({
    events: [event],
    packPolicy: policy,
    njPools: pool === undefined ? [] : [pool],
  });
}

/** New Jersey taxes each owner's gifts as distributions of one pool, and shares the result out. */
function newJerseyOwnerAdjustments(
  events: readonly StateQcdEvent[],
  pool: NjIraOwnerPool | undefined,
): StateAdjustment[] {
  const refusals = events.flatMap((event) => {
    if (isSplitInterest(event)) return [refusal(SPLIT_INTEREST)];
    if (!isDirectQcd(event)) return [refusal(NOT_DIRECT_IN_NEW_JERSEY)];
    const isOpen = event.residency === 'unknown' || event.residency === 'partYear';
    return isOpen ? [refusal(RESIDENCY_INCOMPLETE)] : [];
  });
  if (pool === undefined) return [...refusals, refusal(POOL_MISSING)];
  const gifts = events.filter(
    (event) => isDirectQcd(event) && event.residency === 'fullYearResident',
  );
  const given = gifts.reduce((sum, gift) => sum + gift.directCharityTransfer, 0);
  const worksheet = newJerseyWorksheetCTaxableAmount({
    pool,
    correspondingGrossDistributions: given,
  });
  const taxable = worksheet.stateTaxableIraAmount;
  if (worksheet.warnings.length > 0) return [...refusals, worksheet];
  if (taxable === undefined || given === 0) return refusals;
  let left = taxable;
  const shares = gifts.map((gift, index) => {
    // The last gift takes what is left, so that the shares add up exactly.
    const isLast = index === gifts.length - 1;
    const share = isLast ? left : (taxable * gift.directCharityTransfer) / given;
    left -= share;
    return addition(share - Math.max(0, gift.federalTaxableAmount));
  });
  return [...refusals, ...shares];
}

function giftOf(facts: LegacyQcdFacts) {
  const { ownerPersonId, grossIraDistribution, directCharityTransfer, residency } = facts;
  const { federalExcludedAmount, federalTaxableAmount, federalBasisAllocated } = facts;
  const { splitInterest, priorAnnualQcdAmountUsed } = facts;
  return {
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

function legacyPoolOf(facts: LegacyQcdFacts): NjIraOwnerPool | undefined {
  const { december31IraValue, allAnnualDistributions, stateBasisFactsKnown } = facts;
  const { unrecoveredNjTaxedContributions: unrecovered, stateBasisRecovery } = facts;
  if (december31IraValue === undefined || allAnnualDistributions === undefined) return undefined;
  if (stateBasisFactsKnown !== true && unrecovered === undefined) return undefined;
  const basis = stateBasisFactsKnown === true ? (unrecovered ?? stateBasisRecovery) : undefined;
  return {
    ownerPersonId: facts.ownerPersonId,
    december31IraValue,
    allAnnualDistributions,
    unrecoveredNjTaxedContributions: optionalKnownMoney(basis),
    fullLiquidation: facts.fullLiquidation ?? false,
  };
}

function newJerseyLegacyAdjustment(facts: LegacyQcdFacts): StateAdjustment {
  if (facts.splitInterest === true) return refusal(SPLIT_INTEREST);
  if (facts.residency === 'fullYearNonresident') return emptyLeafAdjustment();
  if (facts.residency !== 'fullYearResident') return refusal(RESIDENCY_INCOMPLETE);
  const taxable = Math.max(0, facts.federalExcludedAmount - (facts.stateBasisRecovery ?? 0));
  return addition(taxable - Math.max(0, facts.federalTaxableAmount));
}

function annualCapOf({ kind, annualCap = 0 }: DirectQcdPolicy): number {
  return kind === 'conformsWithAdoptedCap' ? annualCap : Number.POSITIVE_INFINITY;
}

function isSplitInterest({ transactionKind, splitInterest }: StateQcdEvent): boolean {
  return transactionKind === 'splitInterest' || splitInterest === true;
}

function isDirectQcd(event: StateQcdEvent): boolean {
  const { transactionKind = 'directQcd', directTransfer, directCharityTransfer } = event;
  return (
    transactionKind === 'directQcd' &&
    directTransfer &&
    directCharityTransfer > 0 &&
    !isSplitInterest(event)
  );
}

const ruleId = 'state-direct-qcd-conformity';

const SPLIT_INTEREST: StateTaxWarning = {
  code: 'state-qcd-split-interest-refused',
  ruleId,
  message: 'Split-interest QCD remains a typed refusal; state policy is not applied.',
  missingFacts: ['supportedDirectQcdTransactionType'],
};
const NOT_DIRECT: StateTaxWarning = {
  code: 'state-qcd-direct-transfer-required',
  ruleId,
  message:
    'State QCD adjustment requires a direct charity transfer; unsupported transaction kinds do not inherit direct-QCD policy.',
  missingFacts: ['directTransfer'],
};
const NOT_DIRECT_IN_NEW_JERSEY: StateTaxWarning = {
  ...NOT_DIRECT,
  message: 'State QCD adjustment requires a direct charity transfer.',
};
const POLICY_UNKNOWN: StateTaxWarning = {
  code: 'state-qcd-policy-unknown',
  ruleId,
  message:
    'Exact state QCD result unavailable: direct-QCD conformity policy is unknown; federal exclusion is not silently carried as an exact state answer.',
  missingFacts: ['stateDirectQcdPolicy'],
};
const RESIDENCY_INCOMPLETE: StateTaxWarning = {
  code: 'state-qcd-residency-incomplete',
  ruleId,
  message: 'State QCD allocation incomplete without full residency/date facts.',
  missingFacts: ['residency', 'transferDate'],
};
const KANSAS_CREDIT_UNKNOWN: StateTaxWarning = {
  code: 'ks-qcd-charitable-credit-unknown',
  ruleId: 'ks-qcd-charitable-credit-adjustment',
  message: 'Kansas QCD treatment is incomplete until covered charitable-credit use is known.',
  missingFacts: ['kansasCoveredCharitableCreditClaimed'],
};
const POOL_MISSING: StateTaxWarning = {
  code: 'nj-qcd-basis-unknown',
  ruleId,
  message:
    'New Jersey QCD/IRA taxable component incomplete: annual Worksheet C owner pool is missing.',
  missingFacts: ['njIraOwnerPool', 'unrecoveredNjTaxedContributions'],
};
