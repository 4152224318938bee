import type { Account } from '../model/accounts.ts';
import type { RothAccount } from '../model/balanceAccounts.ts';
import type { Plan } from '../model/planSchema.ts';

/**
 * What a patch that converts needs besides: an empty Roth IRA for everybody who has money to convert
 * and no place for it. Without one the projection converts nothing.
 */
export function openedRothIras({ accounts }: Pick<Plan, 'accounts'>): {
  readonly accounts?: readonly Account[];
} {
  const ownersOf = (isWanted: (account: Account) => boolean) =>
    new Set(accounts.filter(isWanted).map(({ ownerPersonId }) => ownerPersonId));
  const converting = ownersOf(
    (account) => account.type === 'traditional' && account.inherited === undefined,
  );
  const opened = [
    ...converting.difference(
      ownersOf(
        (account) =>
          account.type === 'roth' && account.kind === 'ira' && account.inherited === undefined,
      ),
    ),
  ].map(
    (ownerPersonId): RothAccount => ({
      id: `roth-ira-preview-${ownerPersonId}`,
      type: 'roth',
      kind: 'ira',
      name: 'Roth IRA (preview)',
      ownerPersonId,
      annualReturnPct: null,
      balance: 0,
      annualContribution: 0,
    }),
  );
  return opened.length > 0 ? { accounts: [...accounts, ...opened] } : {};
}
