import type {
  AuditLogRecord,
  FirmUnlockRecord,
} from '#archive-parser/records/planRecords/auditLogRules.ts';
import { clientLibrary } from '../library/clientLibrary.ts';

/** What a firm can prove of AI applications' access to its clients. Nothing is written empty. */
export interface AuditLedgerInBackup {
  readonly auditLog?: readonly AuditLogRecord[];
  readonly firmUnlock?: FirmUnlockRecord;
}

/** A damaged event is left out: it must not stop the backup of all else, but be told. */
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
