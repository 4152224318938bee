import { isPlainRecord, type JsonRecord, stringField } from '../foundation/jsonValues.ts';
import { accountChannel } from '../model/sharedIds.ts';
import type { PlanRepair } from './planRepairs.ts';

/** What an account of a stored plan becomes. */
export interface AccountChange {
  /** Null where the account has to go. */
  readonly account: JsonRecord | null;
  readonly repair: PlanRepair;
}

export interface ChangedAccounts {
  /** The list itself where nothing changed. */
  readonly accounts: readonly unknown[];
  readonly repairs: readonly PlanRepair[];
}

/** Asks for each account what it becomes; null where it stays as it is. */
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
 * Of several accounts with one id, the first with a balance: a property or debt among them takes
 * another id.
 */
export function accountWithId(accounts: readonly unknown[], id: unknown): JsonRecord | undefined {
  if (typeof id !== 'string') return undefined;
  const rows = accounts.filter(isPlainRecord).filter((account) => account['id'] === id);
  return rows.find(({ type }) => accountChannel(type) === 'balance') ?? rows[0];
}

/** Whose traditional account it is: one that nobody is named for belongs to the first person. */
export function effectiveOwnerId({ ownerPersonId }: JsonRecord, firstPersonId: string): string {
  return typeof ownerPersonId === 'string' ? ownerPersonId : firstPersonId;
}

export function accountIdentity(account: JsonRecord): { accountId: string; accountName: string } {
  return { accountId: stringField(account, 'id'), accountName: stringField(account, 'name') };
}
