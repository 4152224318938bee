import { existsSync, readFileSync, rmSync } from 'node:fs';
import { dirname } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import {
  moveFileDurableSync,
  removeFileDurableSync,
  replaceFileDurableSync,
  syncDirectorySync,
} from '../files/durableFile.ts';

/**
 * The file operations of an activation. Each change is flushed to the disk before the next one
 * begins, as far as the system allows that. The operations are synchronous, so that no other work
 * of this process runs while files are being moved.
 */
export interface RestoreFileAccess {
  exists(path: string): boolean;
  readText(path: string): string;
  /** Throws if there is already a file at `path`. */
  writeNewFile(path: string, text: string): void;
  /** Throws if there is already a file at `to`. */
  rename(from: string, to: string): void;
  /** Does nothing if there is no file. */
  remove(path: string): void;
  /** Merges the log of a database into its file. Throws while the database is open elsewhere. */
  settleDatabase(path: string): void;
}

export function createNodeRestoreFileAccess(): RestoreFileAccess {
  return {
    exists: existsSync,
    readText: (path) => readFileSync(path, 'utf8'),
    writeNewFile(path, text) {
      refuseTaken(path);
      replaceFileDurableSync(path, text);
    },
    rename(from, to) {
      refuseTaken(to);
      moveFileDurableSync(from, to);
    },
    remove: removeFileDurableSync,
    settleDatabase,
  };
}

/**
 * Throws if there is a file at `path`. None can appear after this check, because only the planner
 * creates these files, and only one planner runs at a time.
 */
function refuseTaken(path: string): void {
  if (existsSync(path)) throw Object.assign(new Error(`taken: ${path}`), { code: 'EEXIST' });
}

function settleDatabase(path: string): void {
  if (existsSync(path)) foldLogIn(path);
  else removeDatabaseFiles(path);
  // Makes the deletion of the log durable. Otherwise the log could come back after a power failure,
  // and SQLite would apply it to the restored database.
  syncDirectorySync(dirname(path));
}

function foldLogIn(path: string): void {
  using db = new DatabaseSync(path);
  const mode = db.prepare('PRAGMA journal_mode = DELETE').get()?.['journal_mode'];
  if (mode !== 'delete') throw new Error('The database still has a log');
}

/** Deletes a database with its log and the other files that SQLite may keep beside it. */
export function removeDatabaseFiles(path: string): void {
  for (const end of ['', '-wal', '-shm', '-journal']) rmSync(`${path}${end}`, { force: true });
}
