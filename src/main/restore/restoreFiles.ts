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
 * All that an activation does to files. Each step is on the disk before the next begins, and none
 * lets other work run in between.
 */
export interface RestoreFileAccess {
  exists(path: string): boolean;
  readText(path: string): string;
  /** Throws where the path is taken. */
  writeNewFile(path: string, text: string): void;
  /** Throws where the new path is taken. */
  rename(from: string, to: string): void;
  /** A file that is not there is removed already. */
  remove(path: string): void;
  /** Makes one file of a database and its log. Throws while anybody has it open. */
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

/** One program holds the folder, so nobody takes the path after this look. */
function refuseTaken(path: string): void {
  if (existsSync(path)) throw Object.assign(new Error(`taken: ${path}`), { code: 'EEXIST' });
}

function settleDatabase(path: string): void {
  if (existsSync(path)) foldLogIn(path);
  else removeDatabaseFiles(path);
  // An old log that came back after a power failure would be taken for the restored database's.
  syncDirectorySync(dirname(path));
}

function foldLogIn(path: string): void {
  using db = new DatabaseSync(path);
  const mode = db.prepare('PRAGMA journal_mode = DELETE').get()?.['journal_mode'];
  if (mode !== 'delete') throw new Error('The database still has a log');
}

/** Removes a database with all that SQLite keeps beside one that was not settled. */
export function removeDatabaseFiles(path: string): void {
  for (const end of ['', '-wal', '-shm', '-journal']) rmSync(`${path}${end}`, { force: true });
}
