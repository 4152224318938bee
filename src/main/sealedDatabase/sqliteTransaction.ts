import type { DatabaseSync, StatementSync } from 'node:sqlite';

export interface SqliteTransactionOptions {
  readonly db: DatabaseSync;
  /** Such a connection writes nothing, so the work needs no transaction. */
  readonly readOnly?: boolean;
  /** Refuses work inside other work's transaction, which it would join otherwise. */
  readonly nestedComplaint?: string;
  /** Throws while nobody may write. */
  readonly refuseIfBusy?: () => void;
  /** Whether the work's answer says that nothing of it may stay. */
  readonly isUndone?: (answer: unknown) => boolean;
  readonly beforeCommit?: () => void;
}

/**
 * Runs the work as one transaction: all of it is stored, or nothing if it throws. It has to do all
 * at once, since what it did later would be stored by itself.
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
    // After some failures SQLite has rolled back already. The first error is the one to tell.
  }
}

/**
 * Brings the main file up to date for those who only read it. Its failure is no failure of the
 * transaction, which is stored by now.
 */
export function checkpointWalAfterCommit(db: DatabaseSync): void {
  try {
    db.exec('PRAGMA wal_checkpoint(PASSIVE)');
  } catch {
    // Somebody is still reading: the next commit tries again.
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
