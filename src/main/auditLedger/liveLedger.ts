import { join } from 'node:path';
import type { LogCrashEvent } from '../log/crashLog.ts';
import { type AuditLedger, openAuditLedger } from './auditLedger.ts';
import { AUDIT_LEDGER_FILENAME, AuditLedgerKeyMismatchError } from './auditLedgerOpen.ts';
import { libraryKindOf } from './libraryKind.ts';

interface LedgerNeighbours {
  readonly userDataFolder: string;
  readonly log: LogCrashEvent;
  /** Called after each change, so that the next backup includes it. */
  noteWrite(): void;
  /** Receives the number of events that could not be recorded since the program started. */
  tellUnrecordedEvents(count: number): void;
}

export type LiveLedger = ReturnType<typeof createLiveLedger>;

/** The audit ledger of this process. It is opened when it is first needed. */
export function createLiveLedger({
  userDataFolder,
  log,
  noteWrite,
  tellUnrecordedEvents,
}: LedgerNeighbours) {
  let key: Uint8Array | null = null;
  let ledger: AuditLedger | null = null;
  let isOfAnotherKey = false;
  let unrecordedEvents = 0;

  function closeAuditLedger(): void {
    ledger?.close();
    ledger = null;
    isOfAnotherKey = false;
  }

  /**
   * Also creates a ledger in a personal library, which thereby becomes a firm's. Meant for events
   * that are restored from a backup.
   */
  function getOrMakeAuditLedger(): AuditLedger | null {
    if (ledger || isOfAnotherKey || !key) return ledger;
    try {
      ledger = openAuditLedger({ file: join(userDataFolder, AUDIT_LEDGER_FILENAME), key });
    } catch (error) {
      // Any other failure may be temporary, so the next call tries again.
      isOfAnotherKey = error instanceof AuditLedgerKeyMismatchError;
    }
    return ledger;
  }

  const isPersonal = () => libraryKindOf(userDataFolder) === 'personal';
  return {
    /**
     * The data key of the library that is open now; null where none is. The ledger keeps a copy.
     */
    configureAuditLedger(newKey: Uint8Array | null): void {
      closeAuditLedger();
      const copy = newKey && Uint8Array.from(newKey);
      key?.fill(0);
      key = copy;
    },
    closeAuditLedger,
    isPersonal,
    /** Null where there is none, as in a personal library, or where it does not open. */
    getAuditLedger: () => (isPersonal() ? null : getOrMakeAuditLedger()),
    getOrMakeAuditLedger,
    getOpenAuditLedgerForExport: () => ledger,

    log,
    noteWrite,
    unrecordedEvents: () => unrecordedEvents,
    countUnrecordedEvent(): void {
      unrecordedEvents += 1;
      tellUnrecordedEvents(unrecordedEvents);
    },
  };
}
