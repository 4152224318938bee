import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { jsonDigest, sha256Prefixed } from '../recordDigests.ts';
import { PLAN_RECORD_FORMAT_VERSION } from './planRecordChecks.ts';
import {
  type PlanRecordBody,
  type PlanRecordLifecycle,
  type PlanRecordPayload,
  type PlanRecordTombstone,
  planRecordBodySchema,
  planRecordLifecycleSchema,
  planRecordTombstoneSchema,
} from './planRecordTypes.ts';

/**
 * A document of a plan record, or why it cannot be read. The document lacks members that this
 * version does not know.
 */
export type ParsedPlanRecordPart<Value> =
  | { readonly ok: true; readonly value: Value }
  | { readonly ok: false; readonly reason: 'invalid' | 'future_version' };

export function parsePlanRecordBody(value: unknown): ParsedPlanRecordPart<PlanRecordBody> {
  return parsePart<PlanRecordBody>(value, planRecordBodySchema, holdsItsDigests);
}

export function parsePlanRecordLifecycle(
  value: unknown,
): ParsedPlanRecordPart<PlanRecordLifecycle> {
  return parsePart<PlanRecordLifecycle>(value, planRecordLifecycleSchema, statusFieldsConsistent);
}

export function parsePlanRecordTombstone(
  value: unknown,
): ParsedPlanRecordPart<PlanRecordTombstone> {
  return parsePart<PlanRecordTombstone>(value, planRecordTombstoneSchema, () => true);
}

interface Schema<Value> {
  safeParse(value: unknown): { readonly success: boolean; readonly data?: Value | undefined };
}

function parsePart<Value>(
  value: unknown,
  schema: Schema<Value>,
  isSound: (value: Value) => boolean,
): ParsedPlanRecordPart<Value> {
  const version = isPlainRecord(value) ? value['formatVersion'] : undefined;
  if (Number.isInteger(version) && (version as number) > PLAN_RECORD_FORMAT_VERSION) {
    return { ok: false, reason: 'future_version' };
  }
  const { data } = schema.safeParse(value);
  return data !== undefined && isSound(data)
    ? { ok: true, value: data }
    : { ok: false, reason: 'invalid' };
}

/**
 * The digest of the whole payload, whatever the order of its members. It covers only members that
 * this version knows, because the parser has dropped any others.
 */
export function planRecordPayloadSha256(payload: PlanRecordPayload): string {
  return jsonDigest(payload);
}

function holdsItsDigests({ payload, payloadSha256 }: PlanRecordBody): boolean {
  const { plan, results, scenarioDiff } = payload;
  return (
    plan.documentSha256 === sha256Prefixed(plan.json) &&
    plan.inputSha256 === sha256Prefixed(plan.canonicalInputJson) &&
    results.sha256 === sha256Prefixed(results.json) &&
    (scenarioDiff.patchJson === null ||
      scenarioDiff.patchSha256 === sha256Prefixed(scenarioDiff.patchJson)) &&
    payloadSha256 === planRecordPayloadSha256(payload)
  );
}

/**
 * Which members are set in each status: true if a member must be set, false if it must be null,
 * null if both are allowed.
 */
const STATUS_FIELDS = {
  draft: { submitted: false, approval: false, supersession: false },
  'pending-approval': { submitted: true, approval: false, supersession: false },
  approved: { submitted: true, approval: true, supersession: false },
  superseded: { submitted: null, approval: true, supersession: true },
  withdrawn: { submitted: true, approval: false, supersession: false },
  'superseded-by-competitor': { submitted: true, approval: false, supersession: false },
};

function statusFieldsConsistent(lifecycle: PlanRecordLifecycle): boolean {
  const expected = STATUS_FIELDS[lifecycle.status];
  return (['submitted', 'approval', 'supersession'] as const).every(
    (field) => expected[field] === null || expected[field] === (lifecycle[field] !== null),
  );
}
