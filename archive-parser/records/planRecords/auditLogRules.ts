import { isPlainRecord } from '#engine/foundation/jsonValues.ts';

const AUDIT_EVENT_TYPES = ['grant', 'access', 'unlock', 'revoke', 'rotation'] as const;
export type AuditEventType = (typeof AUDIT_EVENT_TYPES)[number];

/** What a firm can prove of the access that AI applications had to its clients. */
export interface AuditLedgerEvent {
  readonly eventType: AuditEventType;
  /** The connection that it concerns, with the name that it had then. */
  readonly connectionId: string | null;
  readonly connectionLabel: string | null;
  readonly toolName: string | null;
  /** The clients whose data an AI application has received. */
  readonly householdNames: readonly string[];
  readonly permissionKey: string | null;
  readonly note: string | null;
}

/** An event with the place that it has in the ledger, and in backups and exports. */
export interface AuditLogRecord extends AuditLedgerEvent {
  readonly id: string;
  readonly occurredAtIso: string;
}

export interface ListedAuditRecord extends AuditLogRecord {
  /** The event could not be read, and this stands in its place. */
  readonly corrupted?: true;
}

/** The firm's consent that AI applications may be given access to its clients. */
export interface FirmUnlockRecord {
  readonly unlockedAtIso: string;
  readonly account: string;
  readonly revoked: boolean;
}

/** An event as the ledger or a backup has it; null for what is none. Either may leave out what is empty. */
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

/** An entry of a backup. One without id or time has an empty text there. */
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
