import type {
  AccountFigures,
  RefreshedAccount,
  RefreshSnapshot,
} from '#engine/imports/balanceHistory.ts';
import type { BalanceAccount } from '#engine/model/balanceAccounts.ts';
import type { Plan } from '#engine/model/plan.ts';
import { refreshableAccounts } from './accountMatching.ts';

/**
 * The balance and cost basis of an account. The cost basis is null unless the account is taxable or
 * equity compensation.
 */
export function figuresOf(account: BalanceAccount): AccountFigures {
  const hasBasis = account.type === 'taxable' || account.type === 'equityComp';
  return { balance: account.balance, costBasis: hasBasis ? account.costBasis : null };
}

export interface RefreshSource {
  readonly sourceLabel: string;
  readonly sourceSha256: string;
}

/** Records the figures that are about to be replaced in the plan. */
export function captureRefreshSnapshot(
  planId: string,
  changes: readonly RefreshedAccount[],
  { sourceLabel, sourceSha256 }: RefreshSource,
): RefreshSnapshot {
  return {
    id: crypto.randomUUID(),
    planId,
    appliedAtIso: new Date().toISOString(),
    sourceLabel,
    sourceSha256,
    changes: changes.map(({ accountId, accountName, before, after }) => ({
      accountId,
      accountName,
      before,
      after,
    })),
  };
}

/** The changes that restore earlier balances, without removed or protected accounts. */
export function restoredAccounts(
  plan: Plan,
  { changes }: RefreshSnapshot,
  protectedAccountIds: ReadonlySet<string>,
): readonly RefreshedAccount[] {
  const accounts = refreshableAccounts(plan);
  return changes.flatMap(({ accountId, before: restored }) => {
    const account = accounts.find((one) => one.account.id === accountId)?.account;
    if (!account || protectedAccountIds.has(accountId)) return [];
    const before = figuresOf(account);
    const costBasis = before.costBasis === null ? null : (restored.costBasis ?? before.costBasis);
    const after = { balance: restored.balance, costBasis };
    return [{ accountId, accountName: account.name, before, after }];
  });
}

/** Writes the restored figures into the accounts that the plan has now. */
export function revertAccounts(draft: Plan, restored: readonly RefreshedAccount[]): void {
  for (const { account } of refreshableAccounts(draft)) {
    const figures = restored.find(({ accountId }) => accountId === account.id)?.after;
    if (!figures) continue;
    account.balance = figures.balance;
    if (figures.costBasis !== null && 'costBasis' in account) account.costBasis = figures.costBasis;
  }
}
