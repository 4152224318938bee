import { isPlainRecord, type JsonRecord } from '../foundation/jsonValues.ts';

/** Data kept about a plan whose balances come from brokers' files. It is not part of the plan. */
export interface BalanceHistory {
  readonly snapshots: readonly RefreshSnapshot[];
  readonly mappings: readonly RefreshManualMapping[];
}

/** The balances that one refresh has replaced, so that it can be taken back. */
export interface RefreshSnapshot {
  readonly id: string;
  readonly planId: string;
  readonly appliedAtIso: string;
  readonly sourceLabel: string;
  readonly sourceSha256: string;
  readonly changes: readonly RefreshedAccount[];
}

export interface RefreshedAccount {
  readonly accountId: string;
  readonly accountName: string;
  readonly before: AccountFigures;
  readonly after: AccountFigures;
}

export interface AccountFigures {
  readonly balance: number;
  /** Null for an account that has none. */
  readonly costBasis: number | null;
}

/** Which account of the plan somebody chose for a name in a broker's files. */
export interface RefreshManualMapping {
  readonly planId: string;
  /**
   * The key that `refreshMappingKey` returns: the broker and the account's name. Older records lack
   * the broker.
   */
  readonly normalizedBrokerLabel: string;
  readonly accountId: string;
  readonly assignedAtIso: string;
}

/** Null if the value is not a balance history. */
export function readBalanceHistory(value: unknown): BalanceHistory | null {
  if (!isPlainRecord(value)) return null;
  const { snapshots, mappings } = value;
  if (!Array.isArray(snapshots) || !Array.isArray(mappings)) return null;
  return snapshots.every(isSnapshot) && mappings.every(isManualMapping)
    ? { snapshots, mappings }
    : null;
}

export function isSnapshot(value: unknown): value is RefreshSnapshot {
  return (
    isPlainRecord(value) &&
    hasTexts(value, ['id', 'planId', 'appliedAtIso', 'sourceLabel', 'sourceSha256']) &&
    Array.isArray(value['changes'])
  );
}

export function isManualMapping(value: unknown): value is RefreshManualMapping {
  return (
    isPlainRecord(value) &&
    hasTexts(value, ['planId', 'normalizedBrokerLabel', 'accountId', 'assignedAtIso'])
  );
}

const hasTexts = (record: JsonRecord, names: readonly string[]) =>
  names.every((name) => typeof record[name] === 'string');
