import { auditLedgerChannels } from '#window-bridge/library/auditLedgerApi.ts';
import {
  importAuditLogEntries,
  readAuditLogForBackup,
  readFirmUnlockForBackup,
  restoreFirmUnlockRecord,
} from '../auditLedger/ledgerBackup.ts';
import { publishFirmLock } from '../library/firmLock.ts';
import { defineHandlers } from './defineHandlers.ts';
import type { WholeLibraryContext } from './wholeLibrary.ts';

export function registerAuditLedgerHandlers(context: WholeLibraryContext): void {
  const { library } = context;
  const { auditLedger, aiConnections } = library;
  const connectorState = aiConnections?.connectorState ?? null;
  const failureCode = 'library-audit-ledger-failed';
  defineHandlers(context, auditLedgerChannels, { failureCode }, () => ({
    getAuditLog: () => readAuditLogForBackup(auditLedger),
    getFirmUnlock: () => readFirmUnlockForBackup(auditLedger),
    importAuditLog(entries) {
      const imported = importAuditLogEntries(auditLedger, entries);
      publishFirmLock(library);
      return imported;
    },
    restoreFirmUnlock: (record) => restoreFirmUnlockRecord(auditLedger, connectorState, record),
  }));
}
