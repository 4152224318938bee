import type { Account } from '../../model/accounts.ts';
import type { CashAccount, TaxableAccount } from '../../model/balanceAccounts.ts';

type LiquidAccount = CashAccount | TaxableAccount;

/**
 * The largest cash or taxable account, from which a household can buy an annuity or a bond ladder.
 * If several have the same balance, it is the first of them.
 */
export function largestLiquidAccount(accounts: readonly Account[]): LiquidAccount | undefined {
  return accounts
    .filter((account) => account.type === 'cash' || account.type === 'taxable')
    .toSorted((a, b) => b.balance - a.balance)[0];
}
