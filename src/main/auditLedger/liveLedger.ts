import { join } from 'node:path';
import type { LogCrashEvent } from '../log/crashLog.ts';
import { type AuditLedger, openAuditLedger } from './auditLedger.ts';
import { AUDIT_LEDGER_FILENAME, AuditLedgerKeyMismatchError } from './auditLedgerOpen.ts';
import { libraryKindOf } from './libraryKind.ts';

interface LedgerNeighbours {
  readonly userDataFolder: string;
  readonly log: LogCrashEvent;
  /** Makes a backup due. Called after events or the firm's consent have been stored. */
  noteWrite(): void;
  /**
   * Receives how many events could not be written into the open ledger since the program started.
   */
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
   * Opens the ledger, or creates it if there is none. A personal library thereby becomes a firm's,
   * so only an import of events may create one there. Null if the ledger cannot be opened.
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
    /** Sets the data key of the open library, or null if none is open. The ledger keeps a copy. */
    configureAuditLedger(newKey: Uint8Array | null): void {
      closeAuditLedger();
      const copy = newKey && Uint8Array.from(newKey);
      key?.fill(0);
      key = copy;
    },
    closeAuditLedger,
    isPersonal,
    /**
     * Creates a firm's ledger if it is missing. Null in a personal library, and if the ledger
     * cannot be opened.
     */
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
