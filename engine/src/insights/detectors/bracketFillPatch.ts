import type { JsonRecord } from '../../foundation/jsonValues.ts';
import type { Account } from '../../model/accounts.ts';
import type { RothAccount } from '../../model/balanceAccounts.ts';
import type { Plan } from '../../model/planSchema.ts';

/**
 * Changes a plan so that each year from `startYear` to `endYear` converts as much as the 12%
 * bracket has room for.
 */
export function bracketFillPatch(
  { accounts }: Pick<Plan, 'accounts'>,
  startYear: number,
  endYear: number,
): JsonRecord {
  const opened = openedRothIras(accounts);
  return {
    ...(opened.length > 0 && { accounts: [...accounts, ...opened] }),
    strategies: {
      rothConversion: {
        mode: 'fillToTarget',
        target: 'topOfBracket',
        targetValue: 12,
        startYear,
        endYear,
      },
    },
  };
}

/**
 * An empty Roth IRA for each person who has pre-tax money to convert but no Roth IRA for it.
 * Inherited accounts do not count. Without the new IRA, none of this person's money would be
 * converted.
 */
function openedRothIras(accounts: readonly Account[]): RothAccount[] {
  const ownersOf = (isWanted: (account: Account) => boolean) =>
    new Set(accounts.filter(isWanted).map(({ ownerPersonId }) => ownerPersonId));
  const converting = ownersOf(
    (account) => account.type === 'traditional' && account.inherited === undefined,
  );
  const withRothIra = ownersOf(
    (account) =>
      account.type === 'roth' && account.kind === 'ira' && account.inherited === undefined,
  );
  return Array.from(converting.difference(withRothIra), (ownerPersonId) => ({
    id: `roth-ira-preview-${ownerPersonId}`,
    type: 'roth',
    kind: 'ira',
    name: 'Roth IRA (preview)',
    ownerPersonId,
    annualReturnPct: null,
    balance: 0,
    annualContribution: 0,
  }));
}
