import { isPlainRecord, stringField } from '#engine/foundation/jsonValues.ts';
import {
  parsePlanRecordBody,
  parsePlanRecordLifecycle,
  parsePlanRecordTombstone,
} from './planRecordParsers.ts';
import { planRecordPlace, planRecordRowBindingOk, storedPlanRecord } from './planRecordPlace.ts';
import type {
  LivePlanRecord,
  PlanRecordLifecycle,
  PurgedPlanRecord,
  StoredPlanRecord,
} from './planRecordTypes.ts';

/** Reads a record from a backup. Null if it is invalid or its documents do not belong together. */
export function parseLibraryPlanRecordBackupEntry(value: unknown): StoredPlanRecord | null {
  const content = isPlainRecord(value) ? parseContent(value) : null;
  if (!isPlainRecord(value) || !content?.ok) return null;
  const lifecycle = parsePlanRecordLifecycle(value['lifecycle']);
  const place = planRecordPlace(content.value);
  const isOfEntry =
    place.recordId === value['id'] &&
    place.clientId === value['clientId'] &&
    place.sourcePlanId === value['sourcePlanId'] &&
    place.predecessorRecordId !== place.recordId &&
    ('payload' in content.value ||
      place.predecessorRecordId === (value['predecessorRecordId'] ?? null));
  if (!isOfEntry || !lifecycle.ok) return null;
  if (!planRecordRowBindingOk(place, lifecycle.value, content.value)) return null;
  return storedPlanRecord(content.value, lifecycle.value, {
    createdAtIso: stringField(value, 'createdAtIso'),
    updatedAtIso: stringField(value, 'updatedAtIso'),
  });
}

function parseContent({ kind, body, tombstone }: Record<string, unknown>) {
  switch (kind) {
    case 'live':
      return parsePlanRecordBody(body);
    case 'purged':
      return parsePlanRecordTombstone(tombstone);
    default:
      return null;
  }
}

/**
 * The members by which an import recognizes a record that is already there. The lifecycle contains
 * the digest of the body, so the body itself is not compared.
 */
export const PLAN_RECORD_PERSIST_KEYS = [
  'kind',
  'id',
  'clientId',
  'sourcePlanId',
  'predecessorRecordId',
  'tombstone',
  'lifecycle',
] as const satisfies readonly (keyof LivePlanRecord | keyof PurgedPlanRecord)[];

export const PLAN_RECORD_LIFECYCLE_PERSIST_KEYS = [
  'formatVersion',
  'recordId',
  'payloadSha256',
  'status',
  'revision',
  'submitted',
  'approval',
  'supersession',
  'history',
] as const satisfies readonly (keyof PlanRecordLifecycle)[];
