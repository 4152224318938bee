import type { NjIraOwnerPool } from '../../../hsaAndNjIraYearFacts.ts';
import { optionalKnownMoney } from '../../../knownMoney.ts';
import type { StateQcdEvent } from '../../../qcdEventFacts.ts';
import {
  eventOfSingleGift,
  isDirectQcd,
  isSplitInterest,
  NOT_DIRECT,
  QCD_RULE,
  RESIDENCY_INCOMPLETE,
  SPLIT_INTEREST,
} from '../../qcdAdjustment.ts';
import {
  addition,
  emptyLeafAdjustment,
  mergeLeafAdjustments,
  refusal,
} from '../../stateAdjustment.ts';
import type { LegacyQcdFacts, StateAdjustment, StateTaxWarning } from '../../stateTaxTypes.ts';
import { newJerseyWorksheetCTaxableAmount } from './iraBasis.ts';

/** New Jersey taxes a charitable gift from an IRA like any other distribution. */
export function newJerseyCharitableGifts(
  events: readonly StateQcdEvent[],
  pools: readonly NjIraOwnerPool[] = [],
): StateAdjustment {
  const byOwner = Map.groupBy(events, ({ ownerPersonId }) => ownerPersonId);
  return mergeLeafAdjustments(
    [...byOwner].flatMap(([owner, gifts]) =>
      ownerAdjustments(
        gifts,
        pools.find(({ ownerPersonId }) => ownerPersonId === owner),
      ),
    ),
  );
}

/** Like `newJerseyCharitableGifts`, for the only gift of a year. */
export function newJerseySingleGift(facts: LegacyQcdFacts): StateAdjustment {
  const pool = legacyPoolOf(facts);
  if (pool === undefined && facts.stateBasisFactsKnown === true) {
    return adjustmentByKnownBasis(facts);
  }
  return newJerseyCharitableGifts([eventOfSingleGift(facts)], pool === undefined ? [] : [pool]);
}

/**
 * New Jersey treats all IRAs of an owner as one. So the taxable amount is calculated for all of the
 * owner's gifts together, and then divided among them.
 */
function ownerAdjustments(
  events: readonly StateQcdEvent[],
  pool: NjIraOwnerPool | undefined,
): StateAdjustment[] {
  const refusals = events.flatMap((event) => {
    if (isSplitInterest(event)) return [refusal(SPLIT_INTEREST)];
    if (!isDirectQcd(event)) return [refusal(NO_DIRECT_TRANSFER)];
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

function adjustmentByKnownBasis(facts: LegacyQcdFacts): StateAdjustment {
  if (facts.splitInterest === true) return refusal(SPLIT_INTEREST);
  if (facts.residency === 'fullYearNonresident') return emptyLeafAdjustment();
  if (facts.residency !== 'fullYearResident') return refusal(RESIDENCY_INCOMPLETE);
  const taxable = Math.max(0, facts.federalExcludedAmount - (facts.stateBasisRecovery ?? 0));
  return addition(taxable - Math.max(0, facts.federalTaxableAmount));
}

const NO_DIRECT_TRANSFER: StateTaxWarning = {
  ...NOT_DIRECT,
  message: 'State QCD adjustment requires a direct charity transfer.',
};

const POOL_MISSING: StateTaxWarning = {
  code: 'nj-qcd-basis-unknown',
  ruleId: QCD_RULE,
  message:
    'New Jersey QCD/IRA taxable component incomplete: annual Worksheet C owner pool is missing.',
  missingFacts: ['njIraOwnerPool', 'unrecoveredNjTaxedContributions'],
};
