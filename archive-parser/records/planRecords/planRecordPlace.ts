import type {
  PlanRecordBody,
  PlanRecordLifecycle,
  PlanRecordTombstone,
  StoredPlanRecord,
} from './planRecordTypes.ts';

/** A record has its body, or what remains once that was removed. */
export type PlanRecordContent = PlanRecordBody | PlanRecordTombstone;

/** Whose record it is, and where it stands among those of its plan. */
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

/** Sound documents may be of two records, or lie in the row of another one. */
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

/** Puts the documents of a record together. */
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
