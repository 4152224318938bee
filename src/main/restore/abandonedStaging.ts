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
/** Also key and journal before they had their names. A `.prev-` file may be the only good one. */
const ABANDONED = new RegExp(
  `^(\\.?(${STAGED})\\.restore-[\\da-f]{12}|${RegExp.escape(ACTIVATION_JOURNAL_FILENAME)}\\.tmp$)`,
);

/** Removes what is left of restores that never came to an activation. Not while a journal stands. */
export function removeAbandonedStaging(folder: string): void {
  for (const name of readdirSync(folder)) {
    if (ABANDONED.test(name)) rmSync(join(folder, name), { force: true });
  }
}
