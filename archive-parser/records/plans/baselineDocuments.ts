import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { parsedPlanSnapshotHash } from '#engine/scenarios/planSnapshotHash.ts';
import { sha256Prefixed } from '../recordDigests.ts';
import { isRecordId, isTextOf, parseRawPlanDocFields } from '../recordKinds.ts';
import { MAX_PLAN_DOC_CHARS } from '../recordLimits.ts';
import {
  type BaselineFacts,
  type LoadedBaseline,
  parseBaselinePlan,
  type ReadPlan,
  readBaselineFacts,
  shouldVerifyScenarioSnapshotHash,
} from './baselineRules.ts';

/** The plan that a baseline holds, or what differs from the facts that were sealed with it. */
export function verifyBaselineDocument(
  facts: BaselineFacts,
  json: string,
): ReadPlan | 'hash' | 'provenance' | 'scenario hash' {
  if (sha256Prefixed(json) !== facts.documentSha256) return 'hash';
  const raw = parseRawPlanDocFields(json);
  const isNamed =
    raw?.id === facts.sourcePlanId &&
    raw.name === facts.sourcePlanName &&
    raw.schemaVersion === facts.planSchemaVersion;
  const read = isNamed ? parseBaselinePlan(json) : null;
  if (!read) return 'provenance';
  const isSameScenario =
    !shouldVerifyScenarioSnapshotHash(facts.engineVersion) ||
    parsedPlanSnapshotHash(read.plan) === facts.scenarioSnapshotHash;
  return isSameScenario ? read : 'scenario hash';
}

/** A baseline of a backup or an archive, if all that it says of its plan is true. */
export function validateBaselineBackupEntry(value: unknown): LoadedBaseline | null {
  const facts = isPlainRecord(value) ? readBaselineFacts(value) : null;
  if (!facts || !isPlainRecord(value)) return null;
  const { id, archived, json } = value;
  if (!isRecordId(id) || typeof archived !== 'boolean') return null;
  if (!isTextOf(json, 0, MAX_PLAN_DOC_CHARS)) return null;
  return typeof verifyBaselineDocument(facts, json) === 'string'
    ? null
    : { id, ...facts, archived, json };
}
