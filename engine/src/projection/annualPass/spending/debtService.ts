import type { Account } from '../../../model/accounts.ts';
import type { AccountCostSite } from '../ledger/cashFlowYearSites.ts';

export interface DebtYear {
  readonly accounts: readonly Account[];
  /** What is owed at the beginning of the year, keyed by account id. */
  readonly balances: ReadonlyMap<string, number>;
  readonly year: number;
}

export interface DebtServiceRow extends AccountCostSite {
  /** What is still owed when the next year begins. */
  readonly nextBalance: number;
}

/** What the household pays for its debts in a year. A debt that is paid off has no row. */
export function annualDebtServiceRows({ accounts, balances, year }: DebtYear): DebtServiceRow[] {
  const rows: DebtServiceRow[] = [];
  for (const account of accounts) {
    if (account.type !== 'debt') continue;
    const balance = balances.get(account.id) ?? 0;
    if (balance <= 0) continue;
    const owed = balance * (1 + account.interestPct / 100);
    const isPaidOff = year >= (account.payoffYear ?? Number.POSITIVE_INFINITY);
    const amount = isPaidOff ? owed : Math.min(owed, account.monthlyPayment * 12);
    rows.push({
      accountId: account.id,
      ownerPersonId: account.ownerPersonId,
      amount,
      nextBalance: owed - amount,
    });
  }
  return rows;
}
