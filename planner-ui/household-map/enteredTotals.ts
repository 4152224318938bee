/*
 * Adds up amounts in one pass over the accounts, then derives assets and net worth from the three
 * sums. A type that matches no branch is skipped. Debts are entered as positive amounts and
 * subtracted at the end, so net worth can be negative.
 */
import { isLogicalBalanceAccount } from '#engine/model/accountIdentity.ts';
import type { Account } from '#engine/model/plan.ts';

/**
 * The totals of accounts, properties and debts, as entered. Pensions and annuities have no balance,
 * so they do not count.
 */
export interface EnteredBalanceSheet {
  readonly investable: number;
  readonly property: number;
  readonly assets: number;
  readonly liabilities: number;
  readonly netWorth: number;
}

export function enteredBalanceSheet(accounts: readonly Account[]): EnteredBalanceSheet {
  let investable = 0;
  let property = 0;
  let liabilities = 0;
  for (const account of accounts) {
    if (isLogicalBalanceAccount(account)) investable += finite(account.balance, account);
    else if (account.type === 'property') property += finite(account.value, account);
    else if (account.type === 'debt') liabilities += finite(account.balance, account);
  }
  const assets = investable + property;
  return { investable, property, assets, liabilities, netWorth: assets - liabilities };
}

/**
 * A single NaN would turn the sums that include it into NaN, so this stops and names the account
 * instead.
 */
function finite(amount: number, { id }: Account): number {
  if (Number.isFinite(amount)) return amount;
  throw new Error(`account "${id}" holds ${amount}; a parsed plan holds finite amounts only`);
}
