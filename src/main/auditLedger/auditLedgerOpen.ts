import { randomUUID } from 'node:crypto';
import { closeSync, openSync } from 'node:fs';
import { DatabaseSync, type StatementSync } from 'node:sqlite';
import { BUSY_TIMEOUT_MS } from '../sealedDatabase/busyTimeout.ts';
import { orNull, SealedRecordError } from '../sealedDatabase/corruptRecord.ts';
import { metaValue, setMeta } from '../sealedDatabase/libraryMeta.ts';
import {
  type CiphertextContext,
  decryptDoc,
  encryptDoc,
  migrateLegacyDoc,
} from '../sealedDatabase/sealedCell.ts';
import { runSqliteTransaction, statementCache } from '../sealedDatabase/sqliteTransaction.ts';

export const AUDIT_LEDGER_FILENAME = 'audit-ledger.db';
const AUDIT_LEDGER_SCHEMA_VERSION = 2;

/** Stored encrypted in every ledger, to check whether a key belongs to it. It must never change. */
const AUDIT_LEDGER_KEY_CHECK = 'corvanta.kestrix.audit-ledger-key.v1';

/** The keys of the rows in the ledger's table `meta`. They must never change. */
export const LEDGER_META_KEYS = {
  schemaVersion: 'schema_version',
  keyCheck: 'key_check',
  createdAt: 'created_at',
  firmUnlock: 'firm_unlock',
  writeGeneration: 'write_generation',
} as const;

export interface AuditLedgerOptions {
  readonly file: string;
  /** The ledger keeps a copy, and wipes it when it closes. */
  readonly key: Uint8Array;
  readonly now?: () => Date;
  readonly newId?: () => string;
  /** Opens the ledger without creating, upgrading or changing it. */
  readonly readOnly?: boolean;
  readonly busyTimeoutMs?: number;
}

export class AuditLedgerKeyMismatchError extends Error {
  override readonly name = 'AuditLedgerKeyMismatchError';

  constructor() {
    super('audit ledger key check failed: this ledger file was created with a different key');
  }
}

/**
 * An old or unfinished ledger was opened read-only. Only a connection that can write upgrades or
 * completes it.
 */
export class AuditLedgerDesktopMigrationRequiredError extends Error {
  override readonly name = 'AuditLedgerDesktopMigrationRequiredError';

  constructor(version: number) {
    super(
      `audit ledger schema ${version} requires an atomic ciphertext migration in the desktop writer before read-only access`,
    );
  }
}

type LedgerTable = 'audit_log' | 'meta';

/** An open `audit-ledger.db`. In the table `meta`, a row's id is its key. */
export interface LedgerConnection {
  readonly db: DatabaseSync;
  stmt(sql: string): StatementSync;
  /** Runs `work` as one transaction. Throws if called within another one. */
  transact<T>(work: () => T): T;
  seal(table: LedgerTable, rowId: string, text: string): Buffer;
  /**
   * Decrypts a cell. Throws `CiphertextAuthError` or `SealedRecordError` if the cell is damaged or
   * comes from another row.
   */
  open(table: LedgerTable, rowId: string, cell: unknown): string;
  now(): Date;
  newId(): string;
  /**
   * The ledger's write counter as of when this connection was opened or last wrote. Later writes of
   * other connections are missing.
   */
  getWriteGeneration(): number;
  /** The ledger's write counter as the file has it, with the writes of all connections. */
  getPersistedWriteGeneration(): number;
  close(): void;
}

/**
 * Opens the ledger. Unless `readOnly` is set, it creates a missing ledger and upgrades an old one.
 * Throws if anything fails, and leaves the ledger's content as it was.
 */
export function openLedgerConnection(options: AuditLedgerOptions): LedgerConnection {
  const { file, readOnly = false, busyTimeoutMs = BUSY_TIMEOUT_MS } = options;
  const { now = () => new Date(), newId = randomUUID } = options;
  // Creates a missing file here, because SQLite would not restrict who can read it. SQLite gives
  // its `-wal` and `-shm` files the same permissions.
  if (!readOnly) closeSync(openSync(file, 'a', 0o600));
  const db = new DatabaseSync(file, { readOnly, timeout: Math.trunc(busyTimeoutMs) });
  const key = Uint8Array.from(options.key);
  const stmt = statementCache(db);

  let isOpen = false;
  let generation = 0;
  const storedGeneration = () => {
    const stored = metaValue({ stmt }, LEDGER_META_KEYS.writeGeneration);
    return typeof stored === 'string' && /^\d+$/.test(stored) ? Number(stored) : null;
  };
  const ledger: LedgerConnection = {
    db,
    stmt,
    transact(work) {
      let next = generation + 1;
      const result = runSqliteTransaction(work, {
        db,
        readOnly,
        nestedComplaint: 'AuditLedger.transact is not re-entrant',
        beforeCommit() {
          if (!isOpen) return;
          // Another process may have written meanwhile, and each write needs its own generation.
          next = Math.max(generation, storedGeneration() ?? 0) + 1;
          setMeta({ stmt }, LEDGER_META_KEYS.writeGeneration, String(next));
        },
      });
      generation = next;
      return result;
    },
    seal: (table, rowId, text) => encryptDoc(key, text, ciphertextContext(table, rowId)),
    open(table, rowId, cell) {
      if (cell instanceof Uint8Array) return decryptDoc(key, cell, ciphertextContext(table, rowId));
      throw new SealedRecordError(`${table} holds no sealed cell`);
    },
    now,
    newId,
    getWriteGeneration: () => generation,
    getPersistedWriteGeneration: () => storedGeneration() ?? generation,
    close() {
      db.close();
      key.fill(0);
    },
  };
  try {
    if (readOnly) checkToRead(ledger);
    else makeOrUpgrade(ledger, db, key);
    isOpen = true;
    // A new ledger has no stored generation, so every connection has to assume the same first one.
    generation = storedGeneration() ?? 1;
    return ledger;
  } catch (error) {
    ledger.close();
    throw error;
  }
}

/**
 * Describes the place of a cell. It is part of the cell's encryption: if any of these words
 * changed, existing cells would become unreadable.
 */
function ciphertextContext(table: LedgerTable, rowId: string): CiphertextContext {
  const place = { database: 'audit-ledger', table, rowId } as const;
  if (table === 'audit_log') return { ...place, field: 'blob', type: 'audit-event-json' };
  const isKeyCheck = rowId === LEDGER_META_KEYS.keyCheck;
  const type = isKeyCheck ? 'audit-ledger-key-check' : 'sealed-audit-ledger-setting';
  return { ...place, field: 'value', type };
}

function checkToRead(ledger: LedgerConnection): void {
  const isMade = ledger.stmt(`SELECT 1 FROM sqlite_schema WHERE name = 'meta'`).get() !== undefined;
  const version = isMade ? compatibleVersion(ledger) : 1;
  if (version < AUDIT_LEDGER_SCHEMA_VERSION) {
    throw new AuditLedgerDesktopMigrationRequiredError(version);
  }
  assertKeyCheck(ledger);
}

/**
 * Creates or upgrades the ledger in one transaction, so that an interruption leaves its content as
 * it was.
 */
function makeOrUpgrade(ledger: LedgerConnection, db: DatabaseSync, key: Uint8Array): void {
  // `FULL`, because otherwise a commit might not be on the disk yet when it returns.
  db.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL');
  ledger.transact(() => {
    db.exec(`
      CREATE TABLE IF NOT EXISTS meta (key TEXT PRIMARY KEY, value BLOB);
      CREATE TABLE IF NOT EXISTS audit_log (id TEXT PRIMARY KEY, at TEXT NOT NULL, blob BLOB NOT NULL);`);
    if (compatibleVersion(ledger) < AUDIT_LEDGER_SCHEMA_VERSION) {
      bindLegacyCells(ledger, key);
      setMeta(ledger, LEDGER_META_KEYS.schemaVersion, String(AUDIT_LEDGER_SCHEMA_VERSION));
    }
    const { keyCheck, createdAt } = LEDGER_META_KEYS;
    if (metaValue(ledger, keyCheck) !== undefined) assertKeyCheck(ledger);
    else setMeta(ledger, keyCheck, ledger.seal('meta', keyCheck, AUDIT_LEDGER_KEY_CHECK));
    if (metaValue(ledger, createdAt) === undefined) {
      setMeta(ledger, createdAt, ledger.now().toISOString());
    }
  });
}

function compatibleVersion(ledger: LedgerConnection): number {
  const version = Number(metaValue(ledger, LEDGER_META_KEYS.schemaVersion) ?? 1);
  if (version <= AUDIT_LEDGER_SCHEMA_VERSION || Number.isNaN(version)) return version;
  throw new Error(
    `audit ledger schema ${version} is newer than supported schema ${AUDIT_LEDGER_SCHEMA_VERSION}`,
  );
}

function assertKeyCheck(ledger: LedgerConnection): void {
  const { keyCheck } = LEDGER_META_KEYS;
  const text = orNull(() => ledger.open('meta', keyCheck, metaValue(ledger, keyCheck)));
  if (text !== AUDIT_LEDGER_KEY_CHECK) throw new AuditLedgerKeyMismatchError();
}

/**
 * Encrypts the cells of a version 1 ledger again, because since version 2 each cell is bound to its
 * row. Cells that cannot be decrypted stay as they are.
 */
function bindLegacyCells(ledger: LedgerConnection, key: Uint8Array): void {
  const { stmt } = ledger;
  const bound = (table: LedgerTable, rowId: string, cell: unknown) =>
    orNull(() => migrateLegacyDoc(key, cell, ciphertextContext(table, rowId)));
  for (const name of [LEDGER_META_KEYS.keyCheck, LEDGER_META_KEYS.firmUnlock]) {
    const cell = bound('meta', name, metaValue(ledger, name));
    if (cell) setMeta(ledger, name, cell);
  }
  // Reads all rows first, because a table must not change while a statement is still reading it.
  for (const { id, blob } of stmt('SELECT id, blob FROM audit_log').all()) {
    const cell = bound('audit_log', String(id), blob);
    if (cell) stmt('UPDATE audit_log SET blob = ? WHERE id = ?').run(cell, String(id));
  }
}
