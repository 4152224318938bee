/*
 * Adds up a household's accounts, property, debts, insurance and ladder into one net worth, and
 * lists the balances by id. The totals come from the positional rows of the run state, whereas the
 * list takes rows already merged by account id. The state is only read.
 */
import type { BalanceRow } from '../passState.ts';
import type { RunState } from '../runState.ts';

export interface YearSnapshot {
  /** Keyed by id: accounts, then property, debts and insurance. */
  readonly balanceRecord: Readonly<Record<string, number>>;
  readonly investableTotal: number;
  readonly hecmLoanTotal: number;
  readonly insuranceCashValueTotal: number;
  /** A reverse mortgage never takes more than the home is worth. */
  readonly netWorth: number;
}

/** The household's balance sheet at the end of a year. */
export function annualSnapshot(
  { balances, scalars, propertyValues, debtBalances, hecmStates, insuranceCashValues }: RunState,
  annualIdKeyedBalances: readonly BalanceRow[],
  ladderValue: number,
): YearSnapshot {
  // Starts from the unassigned cash, which has no id and so appears in the totals but not in
  // `balanceRecord`.
  let investableTotal = scalars.unassignedCash;
  for (const { balance } of balances) investableTotal += balance;
  let hecmLoanTotal = 0;
  // Kept apart from the full loan total: a loan of 300 on a home worth 250 adds 300 there and 250
  // here.
  let hecmEffectiveDebt = 0;
  for (const [propertyId, { loanBalance }] of hecmStates) {
    hecmLoanTotal += loanBalance;
    // A property without a value counts as worth 0, so its loan takes nothing from net worth.
    hecmEffectiveDebt += Math.min(loanBalance, propertyValues.get(propertyId) ?? 0);
  }
  const insuranceCashValueTotal = totalOf(insuranceCashValues);
  // If two entries of the record share an id, the later one replaces the earlier. The totals are
  // not affected, because they are not taken from the record.
  return {
    balanceRecord: Object.fromEntries([
      ...annualIdKeyedBalances.map(({ account, balance }) => [account.id, balance]),
      ...propertyValues,
      ...debtBalances,
      ...insuranceCashValues,
    ]),
    investableTotal,
    hecmLoanTotal,
    insuranceCashValueTotal,
    netWorth:
      investableTotal +
      totalOf(propertyValues) -
      totalOf(debtBalances) +
      insuranceCashValueTotal +
      ladderValue -
      hecmEffectiveDebt,
  };
}

function totalOf(amounts: ReadonlyMap<string, number>): number {
  let total = 0;
  for (const amount of amounts.values()) total += amount;
  return total;
}
