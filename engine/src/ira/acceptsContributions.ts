import type { Account } from '../model/accounts.ts';

/**
 * Whether money can be paid into an account with an investable balance. Inherited accounts accept
 * none.
 */
export function acceptsContributions(account: Account): boolean {
  const isRetirementAccount = account.type === 'traditional' || account.type === 'roth';
  return !isRetirementAccount || account.inherited === undefined;
}
