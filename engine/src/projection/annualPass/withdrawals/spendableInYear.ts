import type { Account } from '../../../model/accounts.ts';
import type { EquityCompAccount } from '../../../model/balanceAccounts.ts';
import { isoYear } from '../../../params/civilDates.ts';

/** Whether an account's money can be used in a year. Only an employer's shares may have to wait. */
export function isSpendableInYear(account: Readonly<Account>, year: number): boolean {
  return account.type !== 'equityComp' || isEquityCompVested(account, year);
}

export function isEquityCompVested(
  { vestingMode, vestDate }: Readonly<Pick<EquityCompAccount, 'vestingMode' | 'vestDate'>>,
  year: number,
): boolean {
  return vestingMode === 'final' || (vestDate !== null && isoYear(vestDate) <= year);
}
