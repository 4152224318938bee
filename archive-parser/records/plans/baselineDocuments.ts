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

/**
 * Returns the plan of a baseline, or the check that failed. `provenance` means that the plan cannot
 * be read, or that its id, name or schema version differs from `facts`.
 */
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

/**
 * Reads a baseline from a backup or an archive. Null if it is invalid or does not match its plan.
 */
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
