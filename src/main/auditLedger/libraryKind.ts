import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import type { LibraryKind } from '#window-bridge/adviserApi.ts';
import { BUSY_TIMEOUT_MS } from '../sealedDatabase/busyTimeout.ts';
import { LIBRARY_META_KEYS } from '../sealedDatabase/libraryMeta.ts';
import { AUDIT_LEDGER_FILENAME } from './auditLedgerOpen.ts';

export const ADVISERS_FILENAME = 'advisers.sealed';

/**
 * A library is a firm's once it has an adviser, an audit ledger, a firm profile or rules for
 * approving plan records. This needs no key, because the function only looks whether these files
 * and rows exist.
 */
export function libraryKindOf(userDataFolder: string): LibraryKind {
  const ofFirms = [ADVISERS_FILENAME, AUDIT_LEDGER_FILENAME];
  if (ofFirms.some((name) => existsSync(join(userDataFolder, name)))) return 'firm';
  const file = join(userDataFolder, 'library.db');
  return existsSync(file) && hasFirmSettings(file) ? 'firm' : 'personal';
}

function hasFirmSettings(file: string): boolean {
  const { firmProfile, recordGovernanceSettings } = LIBRARY_META_KEYS;
  try {
    using db = new DatabaseSync(file, { readOnly: true, timeout: BUSY_TIMEOUT_MS });
    const row = db
      .prepare('SELECT 1 FROM meta WHERE key IN (?, ?)')
      .get(firmProfile, recordGovernanceSettings);
    return row !== undefined;
  } catch {
    // An unreadable library counts as a firm's. A personal one would be open to AI applications.
    return true;
  }
}
