import { isTreatAsOwnEffective, type OwnerTreatmentRouting } from '../../../ira/treatAsOwn.ts';
import type { BalanceAccount } from '../../../model/balanceAccounts.ts';

/**
 * Which accounts people own this year: a surviving spouse can become the owner of an inherited one.
 */
export interface OwnedThisYear {
  /** Whether an account is one of its owner's traditional IRAs. */
  readonly isAggregatedIraThisYear: (account: BalanceAccount) => boolean;
  /** Whether an account of any type was never inherited, or is the surviving spouse's own now. */
  readonly isOwnersThisYear: (account: BalanceAccount) => boolean;
}

export function ownedThisYear(year: number, routing: OwnerTreatmentRouting): OwnedThisYear {
  const isOwnersThisYear = (account: BalanceAccount) =>
    !('inherited' in account && account.inherited !== undefined) ||
    isTreatAsOwnEffective(account, year, routing);
  return {
    isOwnersThisYear,
    isAggregatedIraThisYear: (account) =>
      account.type === 'traditional' && account.kind === 'ira' && isOwnersThisYear(account),
  };
}
