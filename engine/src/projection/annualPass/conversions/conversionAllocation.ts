/*
 * Splits a requested conversion into owner shares and then into withdrawals from single accounts.
 * Roth accounts are looked at first, to find where an owner's money can go. The amount is then
 * divided by convertible balances. Shares without a destination become trims, and the others are
 * drawn from the owner's accounts in the order of `balances`. Nothing is modified, so a caller can
 * try out several amounts on the same balances.
 */
import { addAmount } from '../../../foundation/addAmount.ts';
import type { BalanceAccount } from '../../../model/balanceAccounts.ts';
import {
  exactCentLargestRemainderSlices,
  ledgerCentTotalToPlanDollars,
  planDollarsMoveNoLedgerCent,
  planDollarsToLedgerCents,
} from '../../../model/exactCents.ts';

export interface AccountBalance {
  readonly account: BalanceAccount;
  readonly balance: number;
}

export interface ConversionOfHousehold<Source extends AccountBalance> {
  readonly balances: readonly Source[];
  /**
   * Must be finite. Zero or less gives an empty allocation and not a refusal.
   */
  readonly desiredPlanDollars: number;
  /** Counts as the owner of accounts that name none. */
  readonly primaryPersonId: string;
  readonly isConvertible: (account: BalanceAccount) => boolean;
}

export type ConversionAllocation<Source extends AccountBalance> =
  | {
      /**
       * Refused means that no owner has a usable Roth IRA. If at least one has, the result is
       * allocated, even when all the slices end up empty.
       */
      readonly status: 'refused';
      readonly reason: 'householdHoldsNoRothAccount' | 'householdHoldsOnlyEmployerDesignatedRoth';
    }
  | ({ readonly status: 'allocated' } & AllocatedConversion<Source>);

export interface AllocatedConversion<Source extends AccountBalance> {
  readonly slices: readonly OwnerSlice<Source>[];
  /** What owners without a Roth IRA cannot convert. Nobody else converts it for them. */
  readonly trims: readonly ConversionTrim[];
  /**
   * May add up to less than the slices, because a slice is not limited by what the owner's
   * accounts hold.
   */
  readonly draws: readonly ConversionDraw<Source>[];
  /**
   * The sum of the slices, without trims. If nobody has convertible money it is the full request,
   * so that comparing it with the draws still reveals a shortfall.
   */
  readonly convertibleTargetPlanDollars: number;
}

export interface OwnerSlice<Source extends AccountBalance> {
  readonly ownerPersonId: string;
  readonly slicePlanDollars: number;
  /** The owner's first Roth IRA that is not inherited. */
  readonly destination: Source;
}

export interface ConversionTrim {
  readonly ownerPersonId: string;
  readonly reason: 'ownerHoldsOnlyEmployerDesignatedRoth' | 'ownerHoldsNoRothAccount';
  readonly slicePlanDollars: number;
}

export interface ConversionDraw<Source extends AccountBalance> {
  readonly ownerPersonId: string;
  readonly source: Source;
  readonly destination: Source;
  readonly amountPlanDollars: number;
}

/**
 * Divides a household's conversion among the owners, in proportion to the money that each can
 * convert.
 */
export function allocateAggregateRothConversionByOwner<Source extends AccountBalance>(
  household: ConversionOfHousehold<Source>,
): ConversionAllocation<Source> {
  const { balances, desiredPlanDollars, primaryPersonId } = household;
  // NaN would pass the `<= 0` test below and then spoil the shares.
  if (!Number.isFinite(desiredPlanDollars)) {
    throw new RangeError('A household Roth conversion amount must be a finite Plan-dollar figure');
  }
  if (desiredPlanDollars <= 0) {
    const nothing = { slices: [], trims: [], draws: [], convertibleTargetPlanDollars: 0 };
    return { status: 'allocated', ...nothing };
  }
  const ownerOf = ({ account }: Source) => account.ownerPersonId ?? primaryPersonId;
  // Also includes owners whose Roth accounts are all employer accounts. They have no destination,
  // and this set is what tells the two refusal and trim reasons apart.
  const rothHolders = new Set<string>();
  const destinations = new Map<string, Source>();
  for (const source of balances) {
    // Nothing can be rolled into an inherited account: IRC § 408(d)(3)(C).
    if (source.account.type !== 'roth' || source.account.inherited !== undefined) continue;
    const owner = ownerOf(source);
    rothHolders.add(owner);
    // The first Roth IRA in the order of `balances` wins, so reordering the accounts can change
    // where the money goes.
    if (source.account.kind === 'ira' && !destinations.has(owner)) destinations.set(owner, source);
  }
  if (destinations.size === 0) {
    const reason =
      rothHolders.size === 0
        ? 'householdHoldsNoRothAccount'
        : 'householdHoldsOnlyEmployerDesignatedRoth';
    return { status: 'refused', reason };
  }

  const convertible = balances.filter(({ account }) => household.isConvertible(account));
  const slices: OwnerSlice<Source>[] = [];
  const trims: ConversionTrim[] = [];
  // Owners without a destination still take part in the division. Leaving them out here would
  // shift their shares to the others.
  const shares = sharesByOwner(desiredPlanDollars, weightsByOwner(convertible, ownerOf));
  for (const [ownerPersonId, slicePlanDollars] of shares) {
    const destination = destinations.get(ownerPersonId);
    if (destination) {
      slices.push({ ownerPersonId, slicePlanDollars, destination });
      continue;
    }
    const reason = rothHolders.has(ownerPersonId)
      ? 'ownerHoldsOnlyEmployerDesignatedRoth'
      : 'ownerHoldsNoRothAccount';
    trims.push({ ownerPersonId, reason, slicePlanDollars });
  }
  return {
    status: 'allocated',
    slices,
    trims,
    draws: drawsOf(slices, convertible, ownerOf),
    convertibleTargetPlanDollars:
      shares.size === 0
        ? desiredPlanDollars
        : slices.reduce((sum, { slicePlanDollars }) => sum + slicePlanDollars, 0),
  };
}

function weightsByOwner<Source extends AccountBalance>(
  convertible: readonly Source[],
  ownerOf: (source: Source) => string,
): Map<string, number> {
  const weights = new Map<string, number>();
  for (const source of convertible) {
    // Empty accounts give no weight, so an owner with nothing to convert is absent from the shares
    // and gets neither a slice nor a trim.
    if (source.balance > 0) addAmount(weights, ownerOf(source), source.balance);
  }
  return weights;
}

/** Divides an amount among the owners in proportion to `weights`. */
function sharesByOwner(
  amount: number,
  weights: ReadonlyMap<string, number>,
): ReadonlyMap<string, number> {
  const owners = [...weights.keys()];
  // A sole owner takes the amount unrounded, and no owners means an empty map.
  if (owners.length < 2) return new Map(owners.map((owner) => [owner, amount]));
  // Works in whole cents, so that the shares add up to the amount in cents: 10,000.01 over equal
  // weights becomes 5,000.01 and 5,000.
  const slices = exactCentLargestRemainderSlices(
    BigInt(planDollarsToLedgerCents(amount)),
    [...weights.values()].map((weight) => BigInt(planDollarsToLedgerCents(weight))),
  );
  // A map keeps its insertion order, so the slice at an index belongs to the owner at that index.
  return new Map(
    owners.map((owner, index) => [owner, ledgerCentTotalToPlanDollars(slices[index] ?? 0n)]),
  );
}

function drawsOf<Source extends AccountBalance>(
  slices: readonly OwnerSlice<Source>[],
  convertible: readonly Source[],
  ownerOf: (source: Source) => string,
): ConversionDraw<Source>[] {
  // What is left of an owner's slice is carried from one account to the next. A slice of 20,000
  // over accounts of 2,000 and 7,000 yields those two draws and leaves 11,000 unmet.
  const remaining = new Map(slices.map((slice) => [slice.ownerPersonId, slice.slicePlanDollars]));
  const destinations = new Map(slices.map((slice) => [slice.ownerPersonId, slice.destination]));
  const draws: ConversionDraw<Source>[] = [];
  for (const source of convertible) {
    const ownerPersonId = ownerOf(source);
    const destination = destinations.get(ownerPersonId);
    const left = remaining.get(ownerPersonId) ?? 0;
    const amountPlanDollars = Math.min(source.balance, left);
    // Trimmed owners have no destination here. Amounts too small to move a cent are skipped
    // without reducing what is left.
    if (!destination || planDollarsMoveNoLedgerCent(amountPlanDollars)) continue;
    remaining.set(ownerPersonId, left - amountPlanDollars);
    draws.push({ ownerPersonId, source, destination, amountPlanDollars });
  }
  return draws;
}
