import { type Answer, answer, type ImportCounts, refuse } from '#archive-parser/records/answers.ts';
import {
  type FirmUnlockRecord,
  type ListedAuditRecord,
  sanitizeAuditRecord,
  sanitizeFirmUnlock,
} from '#archive-parser/records/planRecords/auditLogRules.ts';
import { isRowId } from '#archive-parser/records/recordKinds.ts';
import { MAX_RECORD_BYTES } from '#archive-parser/records/recordLimits.ts';
import { orNull } from '../sealedDatabase/corruptRecord.ts';
import { type ConnectorStateFile, recomputeLibraryLockActive } from './firmUnlock.ts';
import type { LiveLedger } from './liveLedger.ts';

/**
 * Returns the events for a backup, oldest first. Unreadable ones are included and marked
 * `corrupted`, because the backup has to report them.
 */
export function readAuditLogForBackup(live: LiveLedger): Answer<readonly ListedAuditRecord[]> {
  if (live.isPersonal()) return answer([]);
  const ledger = live.getAuditLedger();
  return ledger ? answer(ledger.list()) : refuse('corrupted');
}

/**
 * Null if there is no ledger, or no consent of the firm in it. An unreadable consent counts as
 * none: it grants nothing, so a backup need not keep it.
 */
export function readFirmUnlockForBackup(live: LiveLedger): Answer<FirmUnlockRecord | null> {
  const ledger = live.getAuditLedger();
  return answer(ledger && orNull(ledger.getUnlockRecord));
}

/** Adds the events of a backup that the ledger does not have yet. Skips invalid ones. */
export function importAuditLogEntries(
  live: LiveLedger,
  entries: readonly unknown[],
): Answer<ImportCounts> {
  const records = entries
    .map(sanitizeAuditRecord)
    .filter((record) => record !== null)
    // Leaves out events with invalid ids and events that are too large. A single one of them would
    // make every later export fail.
    .filter(({ id }) => id === '' || isRowId(id))
    .filter((record) => Buffer.byteLength(JSON.stringify(record)) <= MAX_RECORD_BYTES);
  const invalid = entries.length - records.length;
  if (records.length === 0) return answer({ inserted: 0, duplicates: 0, conflicts: 0, invalid });
  const ledger = live.getOrMakeAuditLedger();
  if (!ledger) return refuse('corrupted');
  const inserted = ledger.importEntries(records);
  if (inserted > 0) live.noteWrite();
  return answer({ inserted, duplicates: records.length - inserted, conflicts: 0, invalid });
}

/**
 * Restores a consent that the firm had revoked, unless the ledger already has a decision of the
 * firm. A consent in force is never restored, so that no backup gives AI applications access.
 * Returns whether the record was stored.
 */
export function restoreFirmUnlockRecord(
  live: LiveLedger,
  stateFile: ConnectorStateFile | null,
  entry: unknown,
): Answer<boolean> {
  const record = sanitizeFirmUnlock(entry);
  const ledger = live.getAuditLedger();
  if (!ledger || !record?.revoked || ledger.getUnlockRecord()) return answer(false);
  ledger.setUnlockRecord(record);
  if (stateFile) recomputeLibraryLockActive(live, stateFile);
  live.noteWrite();
  return answer(true);
}
