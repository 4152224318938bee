import { readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { AUDIT_LEDGER_FILENAME } from '../auditLedger/auditLedgerOpen.ts';
import { LIBRARY_KEY_FILENAME } from '../keys/dataKeyCustody.ts';
import {
  ACTIVATION_JOURNAL_FILENAME,
  LIBRARY_DB_FILENAME,
} from '../library/database/libraryCore.ts';

const STAGED = [LIBRARY_DB_FILENAME, AUDIT_LEDGER_FILENAME, LIBRARY_KEY_FILENAME]
  .map(RegExp.escape)
  .join('|');
/**
 * The names of staged files, and of the temporary files of the key and the journal. Files with
 * `.prev-` in their names are not among them, because one of those may be the only good copy.
 */
const ABANDONED = new RegExp(
  `^(\\.?(${STAGED})\\.restore-[\\da-f]{12}|${RegExp.escape(ACTIVATION_JOURNAL_FILENAME)}\\.tmp$)`,
);

/**
 * Deletes staged files that restores have left behind. Must not run while there is an activation
 * journal.
 */
export function removeAbandonedStaging(folder: string): void {
  for (const name of readdirSync(folder)) {
    if (ABANDONED.test(name)) rmSync(join(folder, name), { force: true });
  }
}
