import { createHash } from 'node:crypto';
import { canonicalJson } from '#engine/foundation/canonicalJson.ts';
import type { ConnectorField } from '#window-bridge/connectorFields.ts';

// The results of these functions are stored, here or in the CRM. For the same values, they must
// never change.

/**
 * Identifies one version of a record in the CRM. The key stays the same until `providerVersion`
 * changes.
 */
export function importCanonicalKey(record: {
  readonly connectorId: string;
  readonly entityType: 'household' | 'contact';
  readonly providerRecordId: string;
  readonly providerVersion: string;
  readonly field: ConnectorField;
}): string {
  const { connectorId, entityType, providerRecordId, providerVersion, field } = record;
  return digest(['import', connectorId, entityType, providerRecordId, providerVersion, field]);
}

/**
 * Identifies a field of a local record for one connection, whatever its value. All revisions have
 * the same key.
 */
export function exportCanonicalKey(value: {
  readonly connectionId: string;
  readonly recordKind: ExportedRecordKind;
  readonly localRecordId: string;
  readonly field: ConnectorField;
}): string {
  const { connectionId, recordKind, localRecordId, field } = value;
  return digest(['export', connectionId, recordKind, localRecordId, field]);
}

export type ExportedRecordKind =
  'plan-record' | 'annual-review' | 'review-queue' | 'generated-document';

/** Identifies a change with its current value, to tell whether exactly this was sent before. */
export function exportDeliveryKey(change: {
  readonly idempotencyKey: string;
  readonly localRevision: number;
  readonly value: unknown;
}): string {
  return digest([change.idempotencyKey, change.localRevision, change.value]);
}

/** The entry in a connection's records for a value that was imported or exported. */
export function deliveryKey(
  connectionId: string,
  direction: 'import' | 'export',
  digest: string,
): string {
  return `${connectionId}:${direction}:${digest}`;
}

/** Returns the digest of a key, or the key itself if it is a digest already. */
export function digestIdempotencyKey(key: string): string {
  return /^[0-9a-f]{64}$/.test(key) ? key : digest(key);
}

export function taskOperationIdentity(connectionId: string, localRecordId: string): string {
  return digest(['task', connectionId, localRecordId]);
}

/**
 * The marker in a task's description, by which later exports find the task. It depends only on the
 * local record, so that a new connection of the client finds the task as well.
 */
export function taskReplayMarker(localRecordId: string): string {
  return marker(['task', localRecordId]);
}

/** The marker in the note about a document, which works like that of a task. */
export function replayMarker(receiptId: string): string {
  return marker(['document', receiptId]);
}

export function extractReplayMarker(text: unknown): string | null {
  return typeof text === 'string' ? (/\[corvanta:[0-9a-f]{32}\]/.exec(text)?.[0] ?? null) : null;
}

/** Contains only characters that stay unchanged if a CRM converts a note to HTML. */
const marker = (value: unknown) => `[corvanta:${digest(value).slice(0, 32)}]`;

const digest = (value: unknown) => createHash('sha256').update(canonicalJson(value)).digest('hex');
