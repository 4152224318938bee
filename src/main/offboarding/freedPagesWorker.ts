import { DatabaseSync } from 'node:sqlite';
import { answerTask } from '../export/ownThread.ts';

export interface FreedPages {
  readonly databaseFile: string;
}

const READERS_TIMEOUT_MS = 10_000;

/**
 * Removes deleted records for good. SQLite keeps them in free pages and in its log, and the key
 * that opens them is still there.
 */
answerTask(({ databaseFile }: FreedPages) => {
  using db = new DatabaseSync(databaseFile, { timeout: READERS_TIMEOUT_MS });
  db.exec('VACUUM');
  const busy = db.prepare('PRAGMA wal_checkpoint(TRUNCATE)').get()?.['busy'];
  if (busy !== 0) throw new Error('Somebody still reads what was deleted');
  return true;
});
