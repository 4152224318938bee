import type {
  AuditLogRecord,
  FirmUnlockRecord,
} from '#archive-parser/records/planRecords/auditLogRules.ts';
import { clientLibrary } from '../library/clientLibrary.ts';

/** The firm's evidence of AI applications' access to its clients. Empty parts are left out. */
export interface AuditLedgerInBackup {
  readonly auditLog?: readonly AuditLogRecord[];
  readonly firmUnlock?: FirmUnlockRecord;
}

/**
 * Reads the audit ledger without its damaged events, which must not stop the whole backup. If any
 * are missing, `isLedgerWhole` is false.
 */
export async function readAuditLedger(): Promise<{
  readonly ledger: AuditLedgerInBackup;
  readonly isLedgerWhole: boolean;
}> {
  const library = clientLibrary();
  const listed = await library.getAuditLog();
  if (!listed.ok) return { ledger: {}, isLedgerWhole: false };
  const auditLog = listed.value.filter(({ corrupted }) => !corrupted);
  const unlock = await library.getFirmUnlock();
  return {
    ledger: {
      ...(auditLog.length > 0 && { auditLog }),
      ...(unlock.ok && unlock.value && { firmUnlock: unlock.value }),
    },
    isLedgerWhole: auditLog.length === listed.value.length,
  };
}
