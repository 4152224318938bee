import { sumOf } from '#engine/foundation/sumOf.ts';
import type { RefreshedAccount } from '#engine/imports/balanceHistory.ts';
import type { BrokerAccountSummary } from '#engine/imports/brokerAccounts.ts';
import { applyBrokerBalance } from '#engine/imports/brokerBalance.ts';
import type { Plan } from '#engine/model/plan.ts';
import {
  type BalanceRefreshCandidate,
  type RefreshableAccount,
  refreshableAccounts,
} from './accountMatching.ts';
import { figuresOf } from './balanceSnapshots.ts';

/** An account of a broker's file, and the account of the plan that it is to update. */
export interface RefreshRow {
  readonly source: BrokerAccountSummary;
  /** The account of the plan that the row is to update. Null if it is to update none. */
  readonly accountId: string | null;
  /** Whether the user chose `accountId`. */
  readonly isManual: boolean;
  /** Whether the user allows the update although an adviser has set the account's value. */
  readonly isReleased: boolean;
}

/** The changes that a broker's file makes in a plan, and what it leaves as it is. */
export interface BalanceRefreshDelta {
  readonly updates: readonly BalanceUpdate[];
  /** Rows that may not replace the value that an adviser has set. */
  readonly heldBack: readonly RefreshRow[];
  /** Accounts that several rows would update. While there are any, nothing is updated at all. */
  readonly duplicateAccountIds: readonly string[];
  /** The `refreshableAccounts` that no row of the file is assigned to or may belong to. */
  readonly staleAccountIds: readonly string[];
  readonly reconciliation: RefreshReconciliation;
}

export interface BalanceUpdate extends RefreshedAccount {
  readonly source: BrokerAccountSummary;
  /** The account's place in the plan. */
  readonly index: number;
}

/** The totals of the file and of the plan. In dollars, to the cent. */
export interface RefreshReconciliation {
  readonly fileTotal: number;
  readonly matchedTotal: number;
  readonly unmatchedRemainder: number;
  readonly planTotalBefore: number;
  readonly planTotalAfter: number;
}

export function buildRefreshDelta(
  plan: Plan,
  rows: readonly RefreshRow[],
  candidates: readonly BalanceRefreshCandidate[],
  protectedAccountIds: ReadonlySet<string>,
): BalanceRefreshDelta {
  const accounts = refreshableAccounts(plan);
  const { heldBack = [], free = [] } = Object.groupBy(rows, ({ accountId, isReleased }) =>
    accountId !== null && protectedAccountIds.has(accountId) && !isReleased ? 'heldBack' : 'free',
  );
  const duplicateAccountIds = accountsChosenTwice(accounts, free);
  const updates = duplicateAccountIds.length > 0 ? [] : updatesOf(accounts, free);
  const spokenOf = new Set(
    rows.flatMap(({ accountId }, index) => {
      const candidate = candidates[index];
      // A row for which no account is chosen may belong to any account with a similar name, so none
      // of these accounts is stale.
      return accountId === null && candidate
        ? [candidate.targetAccountId, ...candidate.alternativeAccountIds]
        : [accountId];
    }),
  );
  return {
    updates,
    heldBack,
    duplicateAccountIds,
    staleAccountIds: accounts.map(({ account }) => account.id).filter((id) => !spokenOf.has(id)),
    reconciliation: reconciliationFor(accounts, rows, updates),
  };
}

function accountsChosenTwice(
  accounts: readonly RefreshableAccount[],
  rows: readonly RefreshRow[],
): string[] {
  return accounts
    .map(({ account }) => account.id)
    .filter((id) => rows.filter(({ accountId }) => accountId === id).length > 1);
}

function updatesOf(
  accounts: readonly RefreshableAccount[],
  rows: readonly RefreshRow[],
): BalanceUpdate[] {
  return rows.flatMap(({ source, accountId }) => {
    const target = accounts.find(({ account }) => account.id === accountId);
    if (!target) return [];
    const { account, index } = target;
    return [
      {
        source,
        index,
        accountId: account.id,
        accountName: account.name,
        before: figuresOf(account),
        after: figuresOf(applyBrokerBalance(account, source)),
      },
    ];
  });
}

function reconciliationFor(
  accounts: readonly RefreshableAccount[],
  rows: readonly RefreshRow[],
  updates: readonly BalanceUpdate[],
): RefreshReconciliation {
  const fileTotal = centsOf(rows.map(({ source }) => source.totalValue));
  const matchedTotal = centsOf(updates.map(({ source }) => source.totalValue));
  const planTotalBefore = centsOf(accounts.map(({ account }) => account.balance));
  const replaced = centsOf(updates.map(({ before }) => before.balance));
  const replacement = centsOf(updates.map(({ after }) => after.balance));
  return {
    fileTotal: fileTotal / 100,
    matchedTotal: matchedTotal / 100,
    unmatchedRemainder: (fileTotal - matchedTotal) / 100,
    planTotalBefore: planTotalBefore / 100,
    planTotalAfter: (planTotalBefore - replaced + replacement) / 100,
  };
}

/** The sum of dollar amounts, in cents: only whole cents add up exactly. */
const centsOf = (amounts: readonly number[]) =>
  sumOf(amounts.map((amount) => Math.round(amount * 100)));

/** Updates the accounts that the plan has now, which may have been edited since the preview. */
export function applyRefresh(draft: Plan, { updates }: BalanceRefreshDelta): void {
  for (const { account, index } of refreshableAccounts(draft)) {
    const update = updates.find(({ accountId }) => accountId === account.id);
    if (update) draft.accounts[index] = applyBrokerBalance(account, update.source);
  }
}
