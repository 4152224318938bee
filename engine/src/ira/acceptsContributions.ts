import type { Account } from '../model/accounts.ts';

/** Nobody may add to an inherited account. */
export function acceptsContributions(account: Account): boolean {
  const isRetirementAccount = account.type === 'traditional' || account.type === 'roth';
  return !isRetirementAccount || account.inherited === undefined;
}
