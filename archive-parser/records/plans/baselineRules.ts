import { isPlainRecord, type JsonRecord } from '#engine/foundation/jsonValues.ts';
import { migratePlanToCurrent } from '#engine/migration/migratePlan.ts';
import type { PlanRepair } from '#engine/migration/planRepairs.ts';
import type { Plan } from '#engine/model/plan.ts';
import { PARAMETER_DATA_AS_OF, PARAMETER_DATA_BASIS } from '#engine/params/dataEdition.ts';
import { LATEST_PACK_YEAR } from '#engine/params/packForYear.ts';
import { LATEST_STATE_PACK_YEAR } from '#engine/tax/stateTax/records/statePackYear.ts';
import { ENGINE_VERSION } from '#engine/version.ts';
import {
  cleanRequiredText,
  isInstant,
  isRecordId,
  isScenarioSnapshotHash,
  isSha256Digest,
  isTextOf,
  parseJson,
} from '../recordKinds.ts';
import {
  MAX_ACTOR_CHARS,
  MAX_BASELINE_ENGINE_VERSION_CHARS,
  MAX_BASELINE_NAME_CHARS,
  MAX_BASELINE_SOURCE_PLAN_NAME_CHARS,
} from '../recordLimits.ts';

export const CORRUPTED_BASELINE_NAME = 'Unreadable baseline';

/**
 * Facts about a plan when it was locked as a baseline, with the engine and law data of that time.
 */
export interface BaselineFacts {
  readonly clientId: string;
  readonly sourcePlanId: string;
  readonly createdAtIso: string;
  /** What the adviser calls the baseline. */
  readonly name: string;
  readonly sourcePlanName: string;
  readonly planSchemaVersion: number;
  readonly scenarioSnapshotHash: string;
  readonly documentSha256: string;
  readonly engineVersion: string;
  readonly lawVersion: BaselineLawVersion;
  readonly actor: string | null;
}

export interface BaselineLawVersion {
  readonly federalPackYear: number;
  readonly statePackYear: number;
  readonly dataAsOf: string;
  readonly dataBasis: string;
}

/** The encrypted facts that are stored beside the locked plan. */
export interface BaselineMeta extends BaselineFacts {
  readonly formatVersion: typeof BASELINE_FORMAT_VERSION;
  readonly baselineId: string;
}

export interface BaselineSummary extends BaselineFacts {
  readonly id: string;
  readonly archived: boolean;
  readonly corrupted?: true;
}

/** A baseline with the plan's text, in the form that backups and exports use, too. */
export interface LoadedBaseline extends BaselineSummary {
  readonly json: string;
}

/** The comparison of a baseline with a plan's current state. */
export interface BaselineComparison {
  readonly baselineId: string;
  readonly planId: string;
  /** Whether the plan's text is exactly the locked text. */
  readonly sameExactDocument: boolean;
  /** Whether the plans are equal in all that a scenario may change. */
  readonly sameScenarioInputs: boolean;
  readonly changedPaths: readonly string[];
  readonly baselineScenarioSnapshotHash: string;
  readonly planScenarioSnapshotHash: string;
  readonly baselineEngineVersion: string;
  readonly currentEngineVersion: string;
  readonly baselineLawVersion: BaselineLawVersion;
  readonly currentLawVersion: BaselineLawVersion;
}

export const PLAN_BASELINE_PERSIST_KEYS = [
  'id',
  'clientId',
  'sourcePlanId',
  'createdAtIso',
  'name',
  'sourcePlanName',
  'planSchemaVersion',
  'scenarioSnapshotHash',
  'documentSha256',
  'engineVersion',
  'lawVersion',
  'actor',
  'archived',
  'json',
] as const satisfies readonly (keyof LoadedBaseline)[];

export const BASELINE_FORMAT_VERSION = 2;

export const CURRENT_BASELINE_LAW_VERSION: BaselineLawVersion = {
  federalPackYear: LATEST_PACK_YEAR,
  statePackYear: LATEST_STATE_PACK_YEAR,
  dataAsOf: PARAMETER_DATA_AS_OF,
  dataBasis: PARAMETER_DATA_BASIS,
};

export function isBaselineMeta(value: unknown): value is BaselineMeta {
  if (!isPlainRecord(value) || value['formatVersion'] !== BASELINE_FORMAT_VERSION) return false;
  return isRecordId(value['baselineId']) && readBaselineFacts(value)?.name === value['name'];
}

/**
 * Reads the facts of a stored or imported baseline, without members that this version does not
 * know. Null if they are invalid.
 */
export function readBaselineFacts(record: JsonRecord): BaselineFacts | null {
  const { clientId, sourcePlanId, createdAtIso, sourcePlanName, planSchemaVersion } = record;
  const { scenarioSnapshotHash, documentSha256, engineVersion, lawVersion, actor } = record;
  const name = cleanBaselineName(record['name']);
  if (!isRecordId(clientId) || !isRecordId(sourcePlanId) || !isInstant(createdAtIso)) return null;
  if (name === null || !isTextOf(sourcePlanName, 1, MAX_BASELINE_SOURCE_PLAN_NAME_CHARS))
    return null;
  if (!isWhole(planSchemaVersion) || !isScenarioSnapshotHash(scenarioSnapshotHash)) return null;
  if (!isSha256Digest(documentSha256)) return null;
  if (!isTextOf(engineVersion, 1, MAX_BASELINE_ENGINE_VERSION_CHARS)) return null;
  if (!isBaselineLawVersion(lawVersion)) return null;
  if (actor !== null && !isTextOf(actor, 0, MAX_ACTOR_CHARS)) return null;
  const { federalPackYear, statePackYear, dataAsOf, dataBasis } = lawVersion;
  return {
    clientId,
    sourcePlanId,
    createdAtIso,
    name,
    sourcePlanName,
    planSchemaVersion,
    scenarioSnapshotHash,
    documentSha256,
    engineVersion,
    lawVersion: { federalPackYear, statePackYear, dataAsOf, dataBasis },
    actor,
  };
}

export function cleanBaselineName(value: unknown): string | null {
  return cleanRequiredText(value, MAX_BASELINE_NAME_CHARS);
}

export function isBaselineLawVersion(value: unknown): value is BaselineLawVersion {
  if (!isPlainRecord(value)) return false;
  const { federalPackYear, statePackYear, dataAsOf, dataBasis } = value;
  if (!isWhole(federalPackYear) || !isWhole(statePackYear)) return false;
  const hasYears = federalPackYear > 0 && statePackYear > 0;
  return hasYears && isTextOf(dataAsOf, 1, 200) && isTextOf(dataBasis, 1, 500);
}

function isWhole(value: unknown): value is number {
  return Number.isInteger(value);
}

/** The law and data under which a tax strategy was evaluated. */
export interface LawYearProvenance {
  readonly startYear: number;
  readonly dataAsOf: string;
  readonly basis: string;
  /**
   * Years whose income-tax law the program did not contain, so that the law of other years was
   * used.
   */
  readonly standInYears: readonly number[];
}

export function isLawYearProvenance(value: unknown): value is LawYearProvenance {
  if (!isPlainRecord(value)) return false;
  const { startYear, dataAsOf, basis, standInYears } = value;
  if (!isWhole(startYear) || typeof dataAsOf !== 'string' || typeof basis !== 'string')
    return false;
  return Array.isArray(standInYears) && standInYears.every(isWhole);
}

export interface ReadPlan {
  readonly plan: Plan;
  readonly repairs: readonly PlanRepair[];
}

/** Reads a stored plan of this or an earlier schema version. Null if it is invalid. */
export function parseBaselinePlan(json: string): ReadPlan | null {
  const migration = migratePlanToCurrent(parseJson(json));
  return migration.ok ? { plan: migration.plan, repairs: migration.repairs } : null;
}

/**
 * Whether this engine can check a snapshot hash that `engineVersion` computed. Only the same
 * version can, because another one may use other members of the plan.
 */
export function shouldVerifyScenarioSnapshotHash(engineVersion: string): boolean {
  return engineVersion === ENGINE_VERSION;
}
