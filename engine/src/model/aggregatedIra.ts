import type { Account } from './accounts.ts';

/**
 * Whether an account is a traditional IRA that is not inherited. All such IRAs of one owner are
 * taxed as if they were one: IRC § 408(d)(2).
 */
export function isAggregatedIra(account: Account): boolean {
  return (
    account.type === 'traditional' && account.kind === 'ira' && account.inherited === undefined
  );
}
