import { auditLedgerChannels } from '#window-bridge/library/auditLedgerApi.ts';
import type { ConnectorStateFile } from '../auditLedger/firmUnlock.ts';
import {
  importAuditLogEntries,
  readAuditLogForBackup,
  readFirmUnlockForBackup,
  restoreFirmUnlockRecord,
} from '../auditLedger/ledgerBackup.ts';
import type { LiveLedger } from '../auditLedger/liveLedger.ts';
import { defineHandlers, type HandlerContext } from './defineHandlers.ts';

export function registerAuditLedgerHandlers(
  context: HandlerContext,
  ledger: LiveLedger,
  connectorState: ConnectorStateFile | null,
): void {
  const failureCode = 'library-audit-ledger-failed';
  defineHandlers(context, auditLedgerChannels, { failureCode }, () => ({
    getAuditLog: () => readAuditLogForBackup(ledger),
    getFirmUnlock: () => readFirmUnlockForBackup(ledger),
    importAuditLog: (entries) => importAuditLogEntries(ledger, entries),
    restoreFirmUnlock: (record) => restoreFirmUnlockRecord(ledger, connectorState, record),
  }));
}
