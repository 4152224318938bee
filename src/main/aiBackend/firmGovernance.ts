import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { loadConnectorState, type McpConnection } from '../aiConnections/connectorState.ts';
import { openAuditLedger } from '../auditLedger/auditLedger.ts';
import { AUDIT_LEDGER_FILENAME } from '../auditLedger/auditLedgerOpen.ts';
import { libraryKindOf } from '../auditLedger/libraryKind.ts';
import type { LogCrashEvent } from '../log/crashLog.ts';
import { createLazyHandle, failuresOnce } from './reopeningHandles.ts';

/** What an AI application was shown. */
export interface LibraryAccess {
  readonly toolName: 'list_library_clients' | 'list_library_plans' | 'load_library_plan';
  readonly connectionId: string | null;
  readonly householdNames: readonly string[];
}

/**
 * Locks a firm's library unless the firm has agreed to show it to AI applications, and records in
 * the firm's ledger what they were shown. A failure to record is only logged. Does nothing for a
 * personal library. `dataKey` throws while there is no key.
 */
export function createAdvisorGovernance(
  userDataFolder: string,
  dataKey: () => Uint8Array,
  log: LogCrashEvent,
) {
  const file = join(userDataFolder, AUDIT_LEDGER_FILENAME);
  const logError = (error: unknown) => log('mcp-backend-audit-ledger-open-failed', error);
  const openLedger = (readOnly: boolean) =>
    createLazyHandle({ open: () => openAuditLedger({ file, key: dataKey(), readOnly }), logError });
  const read = openLedger(true);
  const write = openLedger(false);
  const unreadable = failuresOnce(logError);
  // Checked each time, because a library can become a firm's at any time.
  const isFirmLibrary = () => libraryKindOf(userDataFolder) === 'firm';

  function isUnlocked(): boolean {
    try {
      // The consent is read each time, because the planner may have changed it.
      return read.get()?.getUnlockRecord()?.revoked === false;
    } catch (error) {
      unreadable.log(error);
      read.close();
      return false;
    }
  }

  function connectionOf(id: string | null): McpConnection | undefined {
    const state = loadConnectorState(userDataFolder);
    return state.kind === 'valid' ? state.doc.connections.find((one) => one.id === id) : undefined;
  }

  return {
    /** Whether the library is locked, as far as that is known without its key. */
    lockedWithoutKey: () => isFirmLibrary() && !existsSync(file),

    locked(): boolean {
      if (!isFirmLibrary()) return false;
      if (existsSync(file)) return !isUnlocked();
      read.close();
      return true;
    },

    recordAccess({ toolName, connectionId, householdNames }: LibraryAccess): void {
      if (!isFirmLibrary()) return;
      try {
        const connection = connectionOf(connectionId);
        write.get()?.append({
          eventType: 'access',
          connectionId: connection?.id ?? null,
          connectionLabel: connection?.label ?? null,
          toolName,
          householdNames,
        });
      } catch (error) {
        log('audit-ledger-access-record-failed', error);
        write.close();
      }
    },

    close(): void {
      read.close();
      write.close();
      unreadable.forget();
    },
  };
}
