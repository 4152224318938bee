import { timingSafeEqual } from 'node:crypto';
import { join } from 'node:path';
import { AUDIT_LEDGER_FILENAME } from '../auditLedger/auditLedgerOpen.ts';
import { newDataKey } from '../keys/dataKeyCodec.ts';
import { readExistingDataKey, writeRotatedLibraryKey } from '../keys/dataKeyCustody.ts';
import { LIBRARY_DB_FILENAME } from '../library/database/libraryCore.ts';
import type { LiveLibrary } from '../library/liveLibrary.ts';
import type { DeletionIntentJournal } from './deletionJournal.ts';
import type { OffboardingServices } from './offboardingServices.ts';

/**
 * Deletes the database files of a firm whose records are gone. Then replaces the data key, which
 * could still open copies of those files. The databases must be closed. Does nothing before the
 * phase `ledger-deleted`, and can be repeated after an interruption at any point.
 */
export async function replaceFirmFiles(
  { library, files, journalFile }: OffboardingServices,
  found: DeletionIntentJournal,
): Promise<DeletionIntentJournal> {
  let journal = found;
  const databases = databaseFilesIn(library.userDataFolder);
  if (journal.phase === 'ledger-deleted') {
    for (const path of databases.filter(files.exists)) files.remove(path);
    journal = journalFile.advance(journal, { formatVersion: 3, phase: 'files-deleted' });
  }
  if (journal.phase === 'files-deleted') {
    // Databases that exist at this point are new, and the current key may be the only one that
    // opens them.
    if (databases.some(files.exists)) throw new Error('A removed library is there again');
    await rotateKey(library);
    journal = journalFile.advance(journal, { formatVersion: 3, phase: 'key-rotated' });
  }
  return journal;
}

function databaseFilesIn(folder: string): readonly string[] {
  return [AUDIT_LEDGER_FILENAME, LIBRARY_DB_FILENAME].flatMap((name) =>
    ['', '-wal', '-shm', '-journal'].map((end) => join(folder, `${name}${end}`)),
  );
}

async function rotateKey({ codec, userDataFolder }: LiveLibrary): Promise<void> {
  const key = newDataKey();
  await writeRotatedLibraryKey(codec, userDataFolder, key);
  const stored = await readExistingDataKey(codec, userDataFolder);
  const isSame = stored.length === key.length && timingSafeEqual(stored, key);
  for (const copy of [key, stored]) copy.fill(0);
  if (!isSame) throw new Error('The new key reads back as another one');
}
