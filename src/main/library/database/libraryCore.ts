import { randomUUID } from 'node:crypto';
import { closeSync, openSync } from 'node:fs';
import { DatabaseSync, type SQLInputValue, type StatementSync } from 'node:sqlite';
import type { CrashLogger } from '../../log/crashLog.ts';
import { BUSY_TIMEOUT_MS } from '../../sealedDatabase/busyTimeout.ts';
import { LIBRARY_META_KEYS, metaValue, setMeta } from '../../sealedDatabase/libraryMeta.ts';
import { runSqliteTransaction, statementCache } from '../../sealedDatabase/sqliteTransaction.ts';
import type { StoreWriteExclusion } from '../../waiting/writeExclusion.ts';
import { assertKeyCheckSentinel, sealKeyCheck } from './keyCheck.ts';
import { type LibraryCells, libraryCells } from './libraryCells.ts';
import { createMissingSchema } from './librarySchema.ts';
import {
  assertCompatibleSchemaVersion,
  LIBRARY_SCHEMA_VERSION,
  LibraryDesktopMigrationRequiredError,
  migrateSchema,
} from './schemaMigration.ts';

export const LIBRARY_DB_FILENAME = 'library.db';
/**
 * This file exists from the time when a restored library begins to replace the current one until
 * that has ended. An interrupted restore leaves it behind.
 */
export const ACTIVATION_JOURNAL_FILENAME = 'restore-activation.json';

export interface LibraryOptions {
  readonly file: string;
  /** The library keeps a copy of the key, and overwrites that copy when it closes. */
  readonly key: Uint8Array;
  readonly now?: () => Date;
  readonly newId?: () => string;
  /** If true, the library is only read. It must exist already and have the current schema. */
  readonly readOnly?: boolean;
  readonly writeExclusion?: Pick<StoreWriteExclusion, 'refuseIfBusy'> | null;
  readonly logger?: Pick<CrashLogger, 'log'> | null;
}

/**
 * What the stores of records use of the library: its connection, encryption, transactions, clock
 * and ids.
 */
export interface StorePort extends LibraryCells {
  readonly db: DatabaseSync;
  /** Returns a prepared statement. Each SQL text is prepared only once. */
  stmt(sql: string): StatementSync;
  rows<Row extends object>(sql: string, ...values: SQLInputValue[]): Row[];
  row<Row extends object>(sql: string, ...values: SQLInputValue[]): Row | undefined;
  /**
   * Runs `work` in a transaction. Every write must go through this function or `transactUncounted`.
   * A nested call joins the outer transaction, and nothing of it is stored if the outermost work
   * throws or returns a refusal. A read-only library runs `work` without a transaction.
   */
  transact<T>(work: () => T): T;
  /**
   * Like `transact`, but for data that needs no backup, such as success rates. Unless it is called
   * inside `transact`, it does not raise the write generation, so no backup becomes due and export
   * receipts stay valid.
   */
  transactUncounted<T>(work: () => T): T;
  now(): Date;
  newId(): string;
}

export interface LibraryCore extends StorePort {
  /**
   * Counts the transactions that have changed something since the library was created, apart from
   * those of `transactUncounted`.
   */
  getWriteGeneration(): number;
  /** How many rows the last upgrade could not decrypt. */
  persistedMigrationSkippedRows(): number;
  close(): void;
}

/**
 * Opens `library.db`. Unless `readOnly` is set, it first creates or upgrades the library if
 * necessary. If that throws, the stored data is unchanged.
 */
export function openLibraryCore(options: LibraryOptions): LibraryCore {
  const { file, readOnly = false, logger } = options;
  // Creates a missing file here, because SQLite would not restrict who can read it. SQLite gives
  // the two files beside it the same permissions.
  if (!readOnly) closeSync(openSync(file, 'a', 0o600));
  const core = connect(options);
  try {
    if (readOnly) {
      checkToRead(core);
    } else {
      const count = makeOrUpgrade(core, options.key);
      if (count > 0) logger?.log('library-migration-skipped-rows', { count });
    }
    return core;
  } catch (error) {
    core.close();
    throw error;
  }
}

function connect(options: LibraryOptions): LibraryCore {
  const { file, readOnly = false, writeExclusion } = options;
  const { now = () => new Date(), newId = randomUUID } = options;
  const db = new DatabaseSync(file, { readOnly, timeout: BUSY_TIMEOUT_MS });
  const key = Uint8Array.from(options.key);
  const stmt = statementCache(db);

  const totalChanges = () => stmt('SELECT total_changes() AS count').get()?.['count'];
  const getWriteGeneration = () =>
    Number(metaValue({ stmt }, LIBRARY_META_KEYS.writeGeneration)) || 0;
  const transaction = {
    db,
    readOnly,
    refuseIfBusy: () => writeExclusion?.refuseIfBusy(),
    isUndone: isRefusal,
  };
  return {
    ...libraryCells(key),
    db,
    stmt,
    rows: <Row extends object>(sql: string, ...values: SQLInputValue[]) =>
      stmt(sql).all(...values) as Row[],
    row: <Row extends object>(sql: string, ...values: SQLInputValue[]) =>
      stmt(sql).get(...values) as Row | undefined,
    transact(work) {
      const changesBefore = totalChanges();
      return runSqliteTransaction(work, {
        ...transaction,
        beforeCommit() {
          // Backups and export receipts compare generations, and take every new one for a change.
          if (totalChanges() === changesBefore) return;
          setMeta({ stmt }, LIBRARY_META_KEYS.writeGeneration, String(getWriteGeneration() + 1));
        },
      });
    },
    transactUncounted: (work) => runSqliteTransaction(work, transaction),
    now,
    newId,
    getWriteGeneration,
    persistedMigrationSkippedRows: () =>
      Number(metaValue({ stmt }, LIBRARY_META_KEYS.migrationSkippedRows)) || 0,
    close() {
      db.close();
      key.fill(0);
    },
  };
}

/** Returns how many rows the upgrade could not decrypt. */
function makeOrUpgrade(core: LibraryCore, key: Uint8Array): number {
  const { db, now, transact } = core;
  // `FULL`, because otherwise a commit may not be on the disk yet when it returns.
  db.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL');
  return transact(() => {
    db.exec('CREATE TABLE IF NOT EXISTS meta (key TEXT PRIMARY KEY, value BLOB)');
    const version = metaValue(core, LIBRARY_META_KEYS.schemaVersion);
    const isNew = version === undefined;
    if (!isNew) assertCompatibleSchemaVersion(version);
    createMissingSchema(db);
    const skippedRows = isNew ? 0 : migrateSchema({ ...core, key }, version);

    const keyCheck = metaValue(core, LIBRARY_META_KEYS.keyCheck);
    if (keyCheck !== undefined) assertKeyCheckSentinel(core, keyCheck);
    else setMeta(core, LIBRARY_META_KEYS.keyCheck, sealKeyCheck(core));
    if (isNew) {
      setMeta(core, LIBRARY_META_KEYS.schemaVersion, String(LIBRARY_SCHEMA_VERSION));
      setMeta(core, LIBRARY_META_KEYS.createdAt, now().toISOString());
    }
    return skippedRows;
  });
}

function checkToRead(core: LibraryCore): void {
  const isMade = core.row(`SELECT 1 FROM sqlite_schema WHERE name = 'meta'`) !== undefined;
  const keyCheck = isMade ? metaValue(core, LIBRARY_META_KEYS.keyCheck) : undefined;
  if (keyCheck === undefined) throw new LibraryDesktopMigrationRequiredError(0);
  const version = metaValue(core, LIBRARY_META_KEYS.schemaVersion);
  assertCompatibleSchemaVersion(version);
  if (Number(version) < LIBRARY_SCHEMA_VERSION) {
    throw new LibraryDesktopMigrationRequiredError(Number(version));
  }
  assertKeyCheckSentinel(core, keyCheck);
}

function isRefusal(answer: unknown): boolean {
  return typeof answer === 'object' && answer !== null && 'ok' in answer && answer.ok === false;
}
