import type {
  PlanRecordBody,
  PlanRecordLifecycle,
  PlanRecordTombstone,
  StoredPlanRecord,
} from './planRecordTypes.ts';

/** The body of a record, or the tombstone that has replaced it. */
export type PlanRecordContent = PlanRecordBody | PlanRecordTombstone;

/** The client and plan of a record, and the record before it. */
export interface PlanRecordPlace {
  readonly recordId: string;
  readonly clientId: string;
  readonly sourcePlanId: string;
  readonly predecessorRecordId: string | null;
}

export function planRecordPlace(content: PlanRecordContent): PlanRecordPlace {
  const isLive = 'payload' in content;
  const { recordId, clientId, sourcePlanId } = isLive ? content.payload : content;
  const predecessorRecordId = isLive
    ? (content.payload.predecessor?.recordId ?? null)
    : content.predecessorRecordId;
  return { recordId, clientId, sourcePlanId, predecessorRecordId };
}

/**
 * Whether the documents belong to the same record and to this row. Each of them may be valid, but
 * of another record.
 */
export function planRecordRowBindingOk(
  row: PlanRecordPlace,
  lifecycle: PlanRecordLifecycle,
  content: PlanRecordContent,
): boolean {
  const place = planRecordPlace(content);
  return (
    place.recordId === row.recordId &&
    place.clientId === row.clientId &&
    place.sourcePlanId === row.sourcePlanId &&
    place.predecessorRecordId === row.predecessorRecordId &&
    lifecycle.recordId === row.recordId &&
    lifecycle.payloadSha256 === content.payloadSha256 &&
    ('payload' in content || content.terminal === lifecycle.status)
  );
}

/** Builds a record from its documents. */
export function storedPlanRecord(
  content: PlanRecordContent,
  lifecycle: PlanRecordLifecycle,
  times: Pick<StoredPlanRecord, 'createdAtIso' | 'updatedAtIso'>,
): StoredPlanRecord {
  const { recordId: id, ...place } = planRecordPlace(content);
  return 'payload' in content
    ? { kind: 'live', id, ...place, ...times, body: content, lifecycle }
    : { kind: 'purged', id, ...place, ...times, tombstone: content, lifecycle };
}
