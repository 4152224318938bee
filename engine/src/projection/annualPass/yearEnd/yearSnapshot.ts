import type { BalanceRow } from '../passState.ts';
import type { HecmLine } from '../property/hecmLine.ts';

export interface YearEnd {
  readonly balances: readonly BalanceRow[];
  /** With one row an account. */
  readonly publishedBalances?: readonly BalanceRow[];
  readonly unassignedCash: number;
  readonly propertyValues: ReadonlyMap<string, number>;
  readonly debtBalances: ReadonlyMap<string, number>;
  readonly hecmStates: ReadonlyMap<string, Readonly<Pick<HecmLine, 'loanBalance'>>>;
  readonly insuranceCashValues: ReadonlyMap<string, number>;
}

export interface YearSnapshot {
  /** By id: accounts, then property, debts and insurance. */
  readonly balanceRecord: Readonly<Record<string, number>>;
  readonly investableTotal: number;
  readonly propertyTotal: number;
  readonly debtTotal: number;
  readonly hecmLoanTotal: number;
  /** A reverse mortgage never takes more than the home is worth. */
  readonly hecmEffectiveDebt: number;
  readonly insuranceCashValueTotal: number;
  readonly unassignedCash: number;
}

/** The household's balance sheet as a year ends. */
export function annualSnapshot(end: YearEnd): YearSnapshot {
  const { balances, unassignedCash, propertyValues, debtBalances, insuranceCashValues } = end;
  let investableTotal = unassignedCash;
  for (const { balance } of balances) investableTotal += balance;
  let hecmLoanTotal = 0;
  let hecmEffectiveDebt = 0;
  for (const [propertyId, { loanBalance }] of end.hecmStates) {
    hecmLoanTotal += loanBalance;
    hecmEffectiveDebt += Math.min(loanBalance, propertyValues.get(propertyId) ?? 0);
  }
  return {
    balanceRecord: Object.fromEntries([
      ...(end.publishedBalances ?? balances).map(({ account, balance }) => [account.id, balance]),
      ...propertyValues,
      ...debtBalances,
      ...insuranceCashValues,
    ]),
    investableTotal,
    propertyTotal: totalOf(propertyValues),
    debtTotal: totalOf(debtBalances),
    hecmLoanTotal,
    hecmEffectiveDebt,
    insuranceCashValueTotal: totalOf(insuranceCashValues),
    unassignedCash,
  };
}

function totalOf(amounts: ReadonlyMap<string, number>): number {
  let total = 0;
  for (const amount of amounts.values()) total += amount;
  return total;
}
