import type { ImportCounts } from '#archive-parser/records/answers.ts';
import type {
  FirmUnlockRecord,
  ListedAuditRecord,
} from '#archive-parser/records/planRecords/auditLogRules.ts';
import { MAX_AUDIT_LOG_IMPORT_CHARS } from '#archive-parser/records/recordLimits.ts';
import { backupEntries, libraryRead, libraryWrite, recordInput } from './libraryMethod.ts';

/** What a backup has of a firm's audit ledger. */
export const auditLedgerChannels = {
  /** All events, the oldest first. A personal library has none. */
  getAuditLog: libraryRead('desktop:library:get-audit-log').answers<readonly ListedAuditRecord[]>(),
  /** Null where the firm has never allowed AI applications to see its clients. */
  getFirmUnlock: libraryRead('desktop:library:get-firm-unlock').answers<FirmUnlockRecord | null>(),
  importAuditLog: libraryWrite(
    'desktop:library:import-audit-log',
    backupEntries(MAX_AUDIT_LOG_IMPORT_CHARS),
  ).answers<ImportCounts>(),
  /** Answers whether it was stored: only one that was revoked ever is. */
  restoreFirmUnlock: libraryWrite(
    'desktop:library:restore-firm-unlock',
    recordInput<FirmUnlockRecord>(),
  ).answers<boolean>(),
};
