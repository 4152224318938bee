import type { DatabaseSync, StatementSync } from 'node:sqlite';

export interface SqliteTransactionOptions {
  readonly db: DatabaseSync;
  /** The connection cannot write, so the work runs without a transaction. */
  readonly readOnly?: boolean;
  /**
   * If set, a call inside another transaction throws an error with this message. Otherwise it joins
   * that transaction.
   */
  readonly nestedComplaint?: string;
  /** Called before the transaction begins. Throws if writing is not allowed at the moment. */
  readonly refuseIfBusy?: () => void;
  /** Whether the transaction has to be undone because of what the work returned. */
  readonly isUndone?: (answer: unknown) => boolean;
  readonly beforeCommit?: () => void;
}

/**
 * Runs the work as one transaction: nothing is stored if the work throws or `isUndone` returns
 * true. A nested call is undone only together with the outermost one. The work must be synchronous,
 * because what it did later would no longer be part of the transaction.
 */
export function runSqliteTransaction<T>(work: () => T, options: SqliteTransactionOptions): T {
  const { db, readOnly = false, nestedComplaint, refuseIfBusy, isUndone, beforeCommit } = options;
  if (readOnly) return work();
  if (db.isTransaction) {
    if (nestedComplaint !== undefined) throw new Error(nestedComplaint);
    return work();
  }
  refuseIfBusy?.();
  db.exec('BEGIN IMMEDIATE');
  let answer: T;
  try {
    answer = work();
    if (answer instanceof Promise) throw new TypeError('a transaction cannot wait for a promise');
    if (isUndone?.(answer)) {
      rollBack(db);
      return answer;
    }
    beforeCommit?.();
    db.exec('COMMIT');
  } catch (error) {
    rollBack(db);
    throw error;
  }
  checkpointWalAfterCommit(db);
  return answer;
}

function rollBack(db: DatabaseSync): void {
  try {
    db.exec('ROLLBACK');
  } catch {
    // After some errors, SQLite has already rolled back, and `ROLLBACK` fails. The caller reports
    // the first error.
  }
}

/**
 * Copies stored changes into the main file, so that a copy of this file alone is up to date. While
 * another connection is reading, some changes may wait for a later commit. A failure is ignored,
 * because the transaction itself is already stored.
 */
export function checkpointWalAfterCommit(db: DatabaseSync): void {
  try {
    db.exec('PRAGMA wal_checkpoint(PASSIVE)');
  } catch {
    // The checkpoint fails, for example, while a query of this connection is still being read. The
    // next commit tries again.
  }
}

/** Prepares each statement once. */
export function statementCache(db: DatabaseSync): (sql: string) => StatementSync {
  const statements = new Map<string, StatementSync>();
  return (sql) => {
    const known = statements.get(sql);
    if (known) return known;
    const statement = db.prepare(sql);
    statements.set(sql, statement);
    return statement;
  };
}
