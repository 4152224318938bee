import {
  type ConnectorStateFile,
  recomputeLibraryLockActive,
  revokeFirmUnlock,
} from '../auditLedger/firmUnlock.ts';
import type { LiveLedger } from '../auditLedger/liveLedger.ts';
import type { LiveLibrary } from './liveLibrary.ts';

/** Tells the tool hosts whether the library is locked, after all that may have made it a firm's. */
export function publishFirmLock(library: LiveLibrary): void {
  // While it is closed, nobody can tell what the firm has agreed to.
  if (library.store) changeLock(library, recomputeLibraryLockActive);
}

/** A restored ledger has no consent in force, and the connections' own state follows it. */
export function withdrawAiAccess(library: LiveLibrary): void {
  changeLock(library, revokeFirmUnlock);
}

/** What it follows has happened already, so that it never fails. */
function changeLock(
  { auditLedger, aiConnections, log }: LiveLibrary,
  change: (live: LiveLedger, connectorState: ConnectorStateFile) => void,
): void {
  if (!aiConnections) return;
  try {
    change(auditLedger, aiConnections.connectorState);
  } catch (error) {
    log('library-lock-recompute-failed', error);
  }
}
