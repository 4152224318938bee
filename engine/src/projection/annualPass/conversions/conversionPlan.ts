import { isAggregatedIra } from '../../../model/aggregatedIra.ts';
import type { BalanceAccount } from '../../../model/balanceAccounts.ts';
import { ANNUAL_FUNDING_TOLERANCE_PLAN_DOLLARS } from '../../../model/exactCents.ts';
import type { BalanceRow } from '../passState.ts';
import {
  type AccountBalance,
  allocateAggregateRothConversionByOwner,
  type ConversionAllocation,
  type ConversionOfHousehold,
} from './conversionAllocation.ts';

export interface ConversionYear extends Omit<ConversionOfHousehold<BalanceRow>, 'balances'> {
  readonly balances: readonly BalanceRow[];
  /**
   * The part of the year's required distributions from IRAs that is deferred or missing, by owner.
   */
  readonly iraRmdUnsatisfiedByOwner: ReadonlyMap<string, number>;
}

/** A balance without the money that is reserved for required distributions. */
export interface PlannedBalance extends AccountBalance {
  readonly sourceState: BalanceRow;
}

export interface ConversionReservation {
  readonly state: BalanceRow;
  readonly amountPlanDollars: number;
}

export interface AggregateRothConversionPlan {
  readonly reservations: readonly ConversionReservation[];
  /**
   * Keyed by account id, without reserved money. These balances are published, so that the same
   * conversion can be allocated again.
   */
  readonly allocationBalances: Readonly<Record<string, number>>;
  readonly allocation: ConversionAllocation<PlannedBalance>;
}

/**
 * Plans a household's conversion around the required distributions that are deferred or missing: no
 * dollar of those may be converted (IRC § 408(d)(3)(E)). Nothing is changed.
 */
export function annualAggregateRothConversionPlan(
  year: ConversionYear,
): AggregateRothConversionPlan {
  const reservations = reservationsOf(year);
  const balances = year.balances.map((sourceState): PlannedBalance => {
    const reserved =
      reservations.find(({ state }) => state === sourceState)?.amountPlanDollars ?? 0;
    return { account: sourceState.account, balance: sourceState.balance - reserved, sourceState };
  });
  return {
    reservations,
    allocationBalances: Object.fromEntries(
      balances
        .filter(({ account }) => participatesInAggregateRothConversionAllocation(account))
        .map(({ account, balance }) => [account.id, balance]),
    ),
    allocation: allocateAggregateRothConversionByOwner({ ...year, balances }),
  };
}

export function participatesInAggregateRothConversionAllocation(account: BalanceAccount): boolean {
  return (
    account.type === 'roth' || (account.type === 'traditional' && account.inherited === undefined)
  );
}

/**
 * Reserves money for required distributions, beginning with the last IRA because conversions begin
 * with the first.
 */
function reservationsOf(year: ConversionYear): ConversionReservation[] {
  const reservations: ConversionReservation[] = [];
  for (const [ownerId, unsatisfied] of year.iraRmdUnsatisfiedByOwner) {
    let left = unsatisfied;
    for (const state of year.balances.toReversed()) {
      if (left <= ANNUAL_FUNDING_TOLERANCE_PLAN_DOLLARS) break;
      const { account, balance } = state;
      const isOwn = (account.ownerPersonId ?? year.primaryPersonId) === ownerId;
      const amountPlanDollars = Math.min(balance, left);
      if (!isOwn || !isAggregatedIra(account) || amountPlanDollars <= 0) continue;
      left -= amountPlanDollars;
      reservations.push({ state, amountPlanDollars });
    }
  }
  return reservations;
}

/**
 * Runs `whileReserved` while the reserved money is subtracted from its balances. Changes that
 * `whileReserved` makes to these balances are lost.
 */
export function withAnnualAggregateRothConversionReservations<Result>(
  reservations: readonly ConversionReservation[],
  whileReserved: () => Result,
): Result {
  const balances = reservations.map(({ state }) => state.balance);
  try {
    for (const { state, amountPlanDollars } of reservations) state.balance -= amountPlanDollars;
    return whileReserved();
  } finally {
    // Restores the saved balances, because adding the amounts again could change the last digits.
    for (const [index, { state }] of reservations.entries()) state.balance = balances[index] ?? 0;
  }
}
