import { isPlainRecord, type JsonRecord, stringField } from '../foundation/jsonValues.ts';
import { accountChannel } from '../model/sharedIds.ts';
import type { PlanRepair } from './planRepairs.ts';

/** The change of an account in a stored plan. */
export interface AccountChange {
  /** Null if the account is removed. */
  readonly account: JsonRecord | null;
  readonly repair: PlanRepair;
}

export interface ChangedAccounts {
  /** The same list object as before if nothing changed. */
  readonly accounts: readonly unknown[];
  readonly repairs: readonly PlanRepair[];
}

/**
 * Changes the accounts as `changeOf` says. An account for which `changeOf` returns null stays as it
 * is.
 */
export function changeAccounts(
  accounts: readonly unknown[],
  changeOf: (account: JsonRecord, index: number) => AccountChange | null,
): ChangedAccounts {
  const changes = accounts.map((account, index) =>
    isPlainRecord(account) ? changeOf(account, index) : null,
  );
  const repairs = changes.flatMap((change) => (change === null ? [] : [change.repair]));
  if (repairs.length === 0) return { accounts, repairs };
  return {
    accounts: accounts.flatMap((account, index) => {
      const change = changes[index];
      if (!change) return [account];
      return change.account === null ? [] : [change.account];
    }),
    repairs,
  };
}

/**
 * Finds an account. If several have the id, it is the first with a balance, because a property or
 * debt among them gets another id.
 */
export function accountWithId(accounts: readonly unknown[], id: unknown): JsonRecord | undefined {
  if (typeof id !== 'string') return undefined;
  const rows = accounts.filter(isPlainRecord).filter((account) => account['id'] === id);
  return rows.find(({ type }) => accountChannel(type) === 'balance') ?? rows[0];
}

/** The owner of a traditional account. Without a named owner it belongs to the first person. */
export function effectiveOwnerId({ ownerPersonId }: JsonRecord, firstPersonId: string): string {
  return typeof ownerPersonId === 'string' ? ownerPersonId : firstPersonId;
}

export function accountIdentity(account: JsonRecord): { accountId: string; accountName: string } {
  return { accountId: stringField(account, 'id'), accountName: stringField(account, 'name') };
}
