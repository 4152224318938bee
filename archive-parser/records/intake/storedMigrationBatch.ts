import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import { isInstant, isRowId } from '../recordKinds.ts';
import { archivedMembers } from './archivedMembers.ts';
import type {
  MigrationBatch,
  MigrationBatchBody,
  MigrationBatchEntry,
} from './migrationBatchBody.ts';

/** A batch as it is stored, with both its plain and its encrypted members. */
export interface StoredMigrationBatch extends MigrationBatchBody {
  readonly createdAtIso: string;
  readonly updatedAtIso: string;
}

const BODY_VERSION = 1;

/**
 * The members that are read from an archive, and by which an import recognizes a batch that is
 * already there. Entries are compared separately, without their derived members.
 */
export const MIGRATION_BATCH_PERSIST_KEYS = [
  'id',
  'createdAtIso',
  'updatedAtIso',
  'completedAtIso',
  'completedByAccount',
  'completionSummary',
] as const satisfies readonly (keyof MigrationBatch)[];

const MIGRATION_ENTRY_PERSIST_KEYS = [
  'id',
  'clientId',
  'clientCreatedAtIso',
  'clientName',
  'sessionId',
  'source',
  'clientApproval',
  'exclusion',
] as const satisfies readonly (keyof MigrationBatchEntry)[];

export function isStoredMigrationBatch(value: unknown): value is StoredMigrationBatch {
  if (!isPlainRecord(value) || value['bodyVersion'] !== BODY_VERSION) return false;
  const { entries, frozenEntries = [] } = value;
  return (
    Array.isArray(entries) &&
    entries.every(isEntry) &&
    Array.isArray(frozenEntries) &&
    frozenEntries.every((entry) => hasTexts(entry, ['entryId', 'clientId']))
  );
}

function isEntry(value: unknown): boolean {
  return (
    hasTexts(value, ['id', 'clientId', 'sessionId', 'clientCreatedAtIso', 'clientName']) &&
    isPlainRecord(value['source'])
  );
}

function hasTexts(value: unknown, names: readonly string[]): value is JsonRecord {
  return isPlainRecord(value) && names.every((name) => typeof value[name] === 'string');
}

/** Returns an entry without the members that are derived whenever its batch is read. */
export function storedMigrationEntry(entry: JsonRecord): JsonRecord {
  return archivedMembers(entry, MIGRATION_ENTRY_PERSIST_KEYS);
}

/**
 * Reads a batch from an archive. Null if it is invalid. Its `frozenEntries` stay in the library
 * where it was completed.
 */
export function migrationBatchFromArchive(record: JsonRecord): StoredMigrationBatch | null {
  const { id: batchId, ...batch } = archivedMembers(record, MIGRATION_BATCH_PERSIST_KEYS);
  const { createdAtIso, updatedAtIso } = batch;
  if (!isRowId(batchId) || !isInstant(createdAtIso) || !isInstant(updatedAtIso)) return null;
  const entries = Array.isArray(record['entries']) ? record['entries'] : [null];
  const stored = {
    bodyVersion: BODY_VERSION,
    batchId,
    ...batch,
    entries: entries.map((entry) => isPlainRecord(entry) && storedMigrationEntry(entry)),
  };
  return isStoredMigrationBatch(stored) ? stored : null;
}
