import type { Account } from '../../model/accounts.ts';
import type { CashAccount, TaxableAccount } from '../../model/balanceAccounts.ts';

type LiquidAccount = CashAccount | TaxableAccount;

/** What a household can buy an annuity or a bond ladder from. Of equal balances the first listed. */
export function largestLiquidAccount(accounts: readonly Account[]): LiquidAccount | undefined {
  return accounts
    .filter((account) => account.type === 'cash' || account.type === 'taxable')
    .toSorted((a, b) => b.balance - a.balance)[0];
}
