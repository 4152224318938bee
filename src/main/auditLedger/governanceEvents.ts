import type { ListedAuditRecord } from '#archive-parser/records/planRecords/auditLogRules.ts';
import type { LedgerAnswer, LedgerEntry } from '#window-bridge/aiConnectionsApi.ts';
import type { CrashEventCode } from '../log/eventPolicies.ts';
import type { NewAuditEvent } from './auditLedger.ts';
import type { LiveLedger } from './liveLedger.ts';

interface Connection {
  readonly connectionId: string;
  readonly connectionLabel: string;
}

/** Records that a connection was permanently allowed to read the library. */
export function recordLibraryGrant(
  live: LiveLedger,
  grant: Connection & { readonly permissionKey: string },
): void {
  record(live, { eventType: 'grant', ...grant }, 'audit-ledger-grant-record-failed');
}

/** Records that a connection got a new credential. */
export function recordLibraryRotation(
  live: LiveLedger,
  rotation: Connection & { readonly note?: string },
): void {
  record(live, { eventType: 'rotation', ...rotation }, 'audit-ledger-rotation-record-failed');
}

/**
 * Stores an event about something that has already happened. A failure therefore undoes nothing,
 * but it is counted, so that the firm learns that the ledger is incomplete. If the ledger cannot be
 * opened at all, the event is lost and not counted.
 */
function record(live: LiveLedger, event: NewAuditEvent, failureCode: CrashEventCode): void {
  const ledger = live.getAuditLedger();
  if (!ledger) return;
  try {
    ledger.append(event);
  } catch (error) {
    live.log(failureCode, error);
    live.countUnrecordedEvent();
    return;
  }
  live.noteWrite();
}

/** Returns the events of the ledger for the window, oldest first. */
export function listAuditLedger(live: LiveLedger): LedgerAnswer {
  try {
    const entries = live.getAuditLedger()?.list();
    if (entries) return { ok: true, entries: entries.map(toLedgerEntry) };
    live.log('audit-ledger-list-failed');
  } catch (error) {
    live.log('audit-ledger-list-failed', error);
  }
  return { ok: false, error: 'unreadable' };
}

function toLedgerEntry({ connectionId, ...entry }: ListedAuditRecord): LedgerEntry {
  return entry;
}
