import type { FirmUnlockRecord } from '#archive-parser/records/planRecords/auditLogRules.ts';
import type { FirmUnlockChange, FirmUnlockState } from '#window-bridge/aiConnectionsApi.ts';
import { orNull } from '../sealedDatabase/corruptRecord.ts';
import type { AuditLedger } from './auditLedger.ts';
import type { LiveLedger } from './liveLedger.ts';

/** What the firm's consent changes in the state of the AI connections. The rest stays as it is. */
export interface ConnectorState {
  readonly libraryLockActive?: boolean;
  readonly connections: readonly {
    readonly permissions: {
      readonly allowLibraryRead: boolean;
      readonly allowLibraryWrite: boolean;
    };
  }[];
}

export interface ConnectorStateFile {
  /** A fresh state where there is no file yet; null for one that cannot be read. */
  load(): ConnectorState | null;
  /** Replaces it whole. */
  write(state: ConnectorState): void;
}

/** Whether AI applications are kept from the library: in doubt, a firm's is locked. */
export function firmLibraryLockedInMain(live: LiveLedger): boolean {
  return !live.isPersonal() && !getFirmUnlockState(live).unlocked;
}

export function getFirmUnlockState(live: LiveLedger): FirmUnlockState {
  const record = readUnlockRecord(live);
  return {
    unlocked: record?.revoked === false,
    unlockedAtIso: record?.unlockedAtIso ?? null,
    unlockedByAccount: record?.account ?? null,
    unrecordedGovernanceEvents: live.unrecordedEvents(),
  };
}

function readUnlockRecord(live: LiveLedger): FirmUnlockRecord | null {
  try {
    return live.getAuditLedger()?.getUnlockRecord() ?? null;
  } catch {
    return null;
  }
}

/** The firm consents, once, that AI applications may be given access to its clients. */
export function performFirmUnlock(
  live: LiveLedger,
  stateFile: ConnectorStateFile,
  { attested, account }: { readonly attested: boolean; readonly account: string },
): FirmUnlockChange {
  if (attested !== true) return { ok: false, error: 'NOT_ATTESTED' };
  const ledger = live.getAuditLedger();
  if (!ledger) return { ok: false, error: 'LEDGER_UNAVAILABLE' };
  if (!stateFile.load()) return { ok: false, error: 'STATE_CORRUPT' };
  const isNew = performUnlock(ledger, account, new Date().toISOString());
  // Also where the firm had consented before: the file may not have been written then.
  recomputeLibraryLockActive(live, stateFile);
  if (!isNew) return { ok: false, error: 'ALREADY_UNLOCKED' };
  live.noteWrite();
  return { ok: true, state: getFirmUnlockState(live) };
}

/** Answers whether the firm had not consented yet, or no longer. */
function performUnlock(ledger: AuditLedger, account: string, unlockedAtIso: string): boolean {
  // A damaged consent is none: it must neither keep the firm from another one, nor from withdrawing it.
  if (orNull(ledger.getUnlockRecord)?.revoked === false) return false;
  ledger.recordUnlockTransition(
    { unlockedAtIso, account, revoked: false },
    { ...OF_NO_CONNECTION, eventType: 'unlock', note: `Firm library unlocked by ${account}` },
  );
  return true;
}

/** Takes access to the library from every connection, whether the firm had consented or not. */
export function revokeFirmUnlock(
  live: LiveLedger,
  stateFile: ConnectorStateFile,
): FirmUnlockChange {
  const ledger = live.getAuditLedger();
  if (!ledger) return { ok: false, error: 'LEDGER_UNAVAILABLE' };
  if (!stateFile.load()) return { ok: false, error: 'STATE_CORRUPT' };
  revokeUnlock(ledger);
  revokeLibraryGrantsAndLock(stateFile);
  live.noteWrite();
  return { ok: true, state: getFirmUnlockState(live) };
}

export function revokeUnlock(ledger: AuditLedger): void {
  const record = orNull(ledger.getUnlockRecord);
  if (!record || record.revoked) return;
  const note = `Firm library unlock revoked (was unlocked by ${record.account})`;
  ledger.recordUnlockTransition(
    { ...record, revoked: true },
    { ...OF_NO_CONNECTION, eventType: 'revoke', note },
  );
}

const OF_NO_CONNECTION = { connectionId: null, connectionLabel: null };

function revokeLibraryGrantsAndLock(stateFile: ConnectorStateFile): void {
  const state = stateFile.load();
  if (!state) return;
  const connections = state.connections.map((connection) => ({
    ...connection,
    permissions: { ...connection.permissions, allowLibraryRead: false, allowLibraryWrite: false },
  }));
  stateFile.write({ ...state, connections, libraryLockActive: true });
}

/** Tells the processes that read the connections' state whether the library is locked. */
export function recomputeLibraryLockActive(live: LiveLedger, stateFile: ConnectorStateFile): void {
  const state = stateFile.load();
  const libraryLockActive = firmLibraryLockedInMain(live);
  if (!state || (state.libraryLockActive ?? false) === libraryLockActive) return;
  stateFile.write({ ...state, libraryLockActive });
}
