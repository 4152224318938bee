import { DatabaseSync } from 'node:sqlite';
import { answerTask } from '../export/ownThread.ts';

export interface FreedPages {
  readonly databaseFile: string;
}

const READERS_TIMEOUT_MS = 10_000;

/** SQLite keeps what was deleted in free pages and in its log, beside the key that opens it. */
answerTask(({ databaseFile }: FreedPages) => {
  using db = new DatabaseSync(databaseFile, { timeout: READERS_TIMEOUT_MS });
  db.exec('VACUUM');
  const busy = db.prepare('PRAGMA wal_checkpoint(TRUNCATE)').get()?.['busy'];
  if (busy !== 0) throw new Error('Somebody still reads what was deleted');
  return true;
});
