import type { ImportCounts } from '#archive-parser/records/answers.ts';
import type {
  FirmUnlockRecord,
  ListedAuditRecord,
} from '#archive-parser/records/planRecords/auditLogRules.ts';
import { MAX_AUDIT_LOG_IMPORT_CHARS } from '#archive-parser/records/recordLimits.ts';
import { backupEntries, libraryRead, libraryWrite, recordInput } from './libraryMethod.ts';

/** Methods that back up and restore a firm's audit ledger. */
export const auditLedgerChannels = {
  /** All events, the oldest first. A personal library has none. */
  getAuditLog: libraryRead('desktop:library:get-audit-log').answers<readonly ListedAuditRecord[]>(),
  /**
   * The firm's consent that AI applications may see its clients, even if it was revoked. Null if
   * there is none that can be read.
   */
  getFirmUnlock: libraryRead('desktop:library:get-firm-unlock').answers<FirmUnlockRecord | null>(),
  importAuditLog: libraryWrite(
    'desktop:library:import-audit-log',
    backupEntries(MAX_AUDIT_LOG_IMPORT_CHARS),
  ).answers<ImportCounts>(),
  /**
   * Restores the firm's consent from a backup if it was revoked and the ledger has none. A consent
   * in force is never restored, so that no backup gives AI applications access. Returns whether the
   * consent was stored.
   */
  restoreFirmUnlock: libraryWrite(
    'desktop:library:restore-firm-unlock',
    recordInput<FirmUnlockRecord>(),
  ).answers<boolean>(),
};
