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

/** Sealed into every ledger, and read back to tell whether a key is the ledger's own. It never changes. */
const AUDIT_LEDGER_KEY_CHECK = 'corvanta.kestrix.audit-ledger-key.v1';

/** The rows of its table `meta`. They never change either. */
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
  /** Creates, upgrades and writes nothing. */
  readonly readOnly?: boolean;
  readonly busyTimeoutMs?: number;
}

export class AuditLedgerKeyMismatchError extends Error {
  override readonly name = 'AuditLedgerKeyMismatchError';

  constructor() {
    super('audit ledger key check failed: this ledger file was created with a different key');
  }
}

/** Only whoever writes the ledger upgrades it. */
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
  /** Work inside other work is refused: an event is stored by itself. */
  transact<T>(work: () => T): T;
  seal(table: LedgerTable, rowId: string, text: string): Buffer;
  /** Throws one of the two errors of corrupt records for a cell that does not open here. */
  open(table: LedgerTable, rowId: string, cell: unknown): string;
  now(): Date;
  newId(): string;
  /** Counts the transactions, as far as this connection knows. */
  getWriteGeneration(): number;
  /** Knows those of other processes too. */
  getPersistedWriteGeneration(): number;
  close(): void;
}

/**
 * Opens the ledger, and makes or upgrades it first where it is to be written. What goes wrong is
 * thrown, and leaves the file as it was.
 */
export function openLedgerConnection(options: AuditLedgerOptions): LedgerConnection {
  const { file, readOnly = false, busyTimeoutMs = BUSY_TIMEOUT_MS } = options;
  const { now = () => new Date(), newId = randomUUID } = options;
  // SQLite would let everybody read the file that it makes. The two beside it follow this one.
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
          // Another process may have written since: no two writes may leave the same generation.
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
    // Whoever makes the file stores none: every connection has to know its first one alike.
    generation = storedGeneration() ?? 1;
    return ledger;
  } catch (error) {
    ledger.close();
    throw error;
  }
}

/** Part of every cell that was ever sealed: none of its words may change. */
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

/** All in one transaction: whoever is interrupted leaves the file as it was. */
function makeOrUpgrade(ledger: LedgerConnection, db: DatabaseSync, key: Uint8Array): void {
  // FULL, since a commit is not on the disk otherwise.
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

/** Since version 2, every cell is bound to its place. One that does not open stays as it is. */
function bindLegacyCells(ledger: LedgerConnection, key: Uint8Array): void {
  const { stmt } = ledger;
  const bound = (table: LedgerTable, rowId: string, cell: unknown) =>
    orNull(() => migrateLegacyDoc(key, cell, ciphertextContext(table, rowId)));
  for (const name of [LEDGER_META_KEYS.keyCheck, LEDGER_META_KEYS.firmUnlock]) {
    const cell = bound('meta', name, metaValue(ledger, name));
    if (cell) setMeta(ledger, name, cell);
  }
  // All at once: a table must not change under a statement that still reads it.
  for (const { id, blob } of stmt('SELECT id, blob FROM audit_log').all()) {
    const cell = bound('audit_log', String(id), blob);
    if (cell) stmt('UPDATE audit_log SET blob = ? WHERE id = ?').run(cell, String(id));
  }
}
