import { isPlainRecord } from '#engine/foundation/jsonValues.ts';

const AUDIT_EVENT_TYPES = ['grant', 'access', 'unlock', 'revoke', 'rotation'] as const;
export type AuditEventType = (typeof AUDIT_EVENT_TYPES)[number];

/**
 * An event in the ledger by which a firm can prove which access AI applications had to its clients.
 */
export interface AuditLedgerEvent {
  readonly eventType: AuditEventType;
  /** The connection that the event is about. Null if there is none or it is unknown. */
  readonly connectionId: string | null;
  /** The connection's name when the event happened. */
  readonly connectionLabel: string | null;
  readonly toolName: string | null;
  /** The clients whose data an AI application has received. */
  readonly householdNames: readonly string[];
  readonly permissionKey: string | null;
  readonly note: string | null;
}

/** An event with its id and time, in the form that the ledger, backups and exports use. */
export interface AuditLogRecord extends AuditLedgerEvent {
  readonly id: string;
  readonly occurredAtIso: string;
}

export interface ListedAuditRecord extends AuditLogRecord {
  /** Set on the placeholder for an unreadable event. */
  readonly corrupted?: true;
}

/** The firm's consent that AI applications may be given access to its clients. */
export interface FirmUnlockRecord {
  readonly unlockedAtIso: string;
  readonly account: string;
  readonly revoked: boolean;
}

/**
 * Reads an event of the ledger or a backup. Null if it is invalid. Members that are left out become
 * null or empty.
 */
export function toAuditEntry(value: unknown): AuditLedgerEvent | null {
  if (!isPlainRecord(value)) return null;
  const eventType = AUDIT_EVENT_TYPES.find((type) => type === value['eventType']);
  if (eventType === undefined) return null;
  const names = value['householdNames'];
  return {
    eventType,
    connectionId: textOrNull(value['connectionId']),
    connectionLabel: textOrNull(value['connectionLabel']),
    toolName: textOrNull(value['toolName']),
    householdNames: Array.isArray(names) ? names.filter((name) => typeof name === 'string') : [],
    permissionKey: textOrNull(value['permissionKey']),
    note: textOrNull(value['note']),
  };
}

/** Reads an event of a backup. A missing id or time becomes an empty text. */
export function sanitizeAuditRecord(value: unknown): AuditLogRecord | null {
  const event = toAuditEntry(value);
  if (!event || !isPlainRecord(value)) return null;
  const { id, occurredAtIso } = value;
  return { id: textOrNull(id) ?? '', occurredAtIso: textOrNull(occurredAtIso) ?? '', ...event };
}

export function sanitizeFirmUnlock(value: unknown): FirmUnlockRecord | null {
  if (!isPlainRecord(value)) return null;
  const { unlockedAtIso, account, revoked } = value;
  if (typeof unlockedAtIso !== 'string' || typeof account !== 'string') return null;
  return typeof revoked === 'boolean' ? { unlockedAtIso, account, revoked } : null;
}

function textOrNull(value: unknown): string | null {
  return typeof value === 'string' ? value : null;
}
