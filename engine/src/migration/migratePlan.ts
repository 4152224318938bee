import { isPlainRecord, type JsonRecord } from '../foundation/jsonValues.ts';
import { parsePlan } from '../model/parsePlan.ts';
import { CURRENT_PLAN_SCHEMA_VERSION, type Plan } from '../model/planSchema.ts';
import {
  convertUndefinedLegacyScenarioPatches,
  rebindScenarioPatchesToPlan,
} from '../scenarios/rebind.ts';
import { createLegacyActionIdContext, migrateLegacyActionSchedule } from './legacyActionIds.ts';
import { exampleMigration } from './migrateExampleContracts.ts';
import { collectScenarioActionSchedules, migrateScenarioActionArrays } from './migrateScenarios.ts';
import { normalizeCurrentPlan } from './normalizePlan.ts';
import type { PlanRepair } from './planRepairs.ts';
import {
  mapOperations,
  mapOperationValues,
  mapScenarioPatches,
  mapUnlessSame,
  withMember,
} from './storedScenarios.ts';

export type PlanMigration =
  | { readonly ok: true; readonly repairs: readonly PlanRepair[]; readonly plan: Plan }
  | {
      readonly ok: false;
      readonly reason: 'not_object' | 'bad_version' | 'newer_than_app' | 'missing_step';
    }
  | {
      readonly ok: false;
      readonly reason: 'invalid_after_migration';
      readonly issues: readonly string[];
    };

/**
 * Turns a document of one version into one of the next. It leaves what it cannot read as it found
 * it, and returns the document itself if nothing changes.
 */
export type MigrationStep = (document: JsonRecord) => JsonRecord;

const unchanged: MigrationStep = (document) => document;

/**
 * The step from each version to the next. The steps to versions 3, 4 and 7 change nothing, because
 * defaults and `normalizeCurrentPlan` supply what these versions require.
 */
export const defaultRegistry: ReadonlyMap<number, MigrationStep> = new Map([
  [1, migratePlanV1ToV2],
  [2, unchanged],
  [3, unchanged],
  [4, migratePlanV4ToV5],
  [5, migratePlanV5ToV6],
  [6, unchanged],
]);

/**
 * Reads a stored plan of the current or an earlier version, with the repairs that it needed, or
 * says why it cannot. The same document gives the same plan in every process, and is not changed.
 * Throws only if `parsePlan` does.
 */
export function migratePlanToCurrent(
  input: unknown,
  registry = defaultRegistry,
  currentVersion: number = CURRENT_PLAN_SCHEMA_VERSION,
): PlanMigration {
  if (!isPlainRecord(input)) return { ok: false, reason: 'not_object' };
  const storedVersion = input['schemaVersion'];
  if (typeof storedVersion !== 'number' || !Number.isInteger(storedVersion) || storedVersion < 1) {
    return { ok: false, reason: 'bad_version' };
  }
  if (storedVersion > currentVersion) return { ok: false, reason: 'newer_than_app' };

  let document = input;
  let exampleRepairs: readonly PlanRepair[] = [];
  for (let version = storedVersion; version < currentVersion; version += 1) {
    const step = registry.get(version);
    if (step === undefined) return { ok: false, reason: 'missing_step' };
    if (step === migratePlanV5ToV6) exampleRepairs = exampleMigration(document).repairs;
    document = { ...step(document), schemaVersion: version + 1 };
  }
  const normalized = normalizeCurrentPlan(document);
  const parse = parsePlan(normalized.raw);
  if (!parse.ok) return { ok: false, reason: 'invalid_after_migration', issues: parse.issues };

  const pinned =
    storedVersion === currentVersion
      ? parse.plan
      : rebindScenarioPatchesToPlan(parse.plan, {
          matchingPlanIdOnly: true,
          matchingPlanSchemaVersion: storedVersion,
        });
  const { plan, converted } = convertUndefinedLegacyScenarioPatches(pinned);
  const conversions = converted.map(
    (scenario) => ({ kind: 'legacyScenarioConverted', ...scenario }) as const,
  );
  return { ok: true, repairs: [...exampleRepairs, ...normalized.repairs, ...conversions], plan };
}

/** Gives ids to the aggregate actions of a plan and its scenarios. */
export function migratePlanV1ToV2(document: JsonRecord): JsonRecord {
  const { strategies, scenarios } = document;
  if (!isPlainRecord(strategies)) return document;
  const source = { id: document['id'], schemaVersion: 1 };
  const schedule = strategies['retirementActions'];
  const ids = createLegacyActionIdContext([
    schedule,
    ...collectScenarioActionSchedules(scenarios, source),
  ]);
  const newSchedule = schedule === undefined ? [] : migrateLegacyActionSchedule(schedule, ids);
  const newScenarios = migrateScenarioActionArrays(scenarios, ids, newSchedule, source);
  const named = withMember(strategies, 'retirementActions', newSchedule);
  return withMember(withMember(document, 'strategies', named), 'scenarios', newScenarios);
}

/**
 * Adds `inflationAdjusted: false` to one-time incomes, because their amounts were in dollars of
 * their year.
 */
function migratePlanV4ToV5(document: JsonRecord): JsonRecord {
  const incomes = addOneTimeInflationElection(document['incomes']);
  const scenarios = migrateScenarioOneTimeIncomes(document['scenarios']);
  return withMember(withMember(document, 'incomes', incomes), 'scenarios', scenarios);
}

function migratePlanV5ToV6(document: JsonRecord): JsonRecord {
  return exampleMigration(document).doc;
}

export function addOneTimeInflationElection(incomes: unknown): unknown {
  return Array.isArray(incomes) ? mapUnlessSame(incomes, electInflation) : incomes;
}

function electInflation(income: unknown): unknown {
  const isOpen =
    isPlainRecord(income) &&
    income['type'] === 'oneTime' &&
    !Object.hasOwn(income, 'inflationAdjusted');
  return isOpen ? { ...income, inflationAdjusted: false } : income;
}

export function migrateScenarioOneTimeIncomes(scenarios: unknown): unknown {
  return mapScenarioPatches(scenarios, (patch) => {
    if (!Array.isArray(patch['operations'])) {
      return withMember(patch, 'incomes', addOneTimeInflationElection(patch['incomes']));
    }
    return mapOperations(patch, patch['operations'], (operation) => {
      const { path } = operation;
      if (path === '/incomes') return mapOperationValues(operation, addOneTimeInflationElection);
      const isOneIncome = typeof path === 'string' && /^\/incomes\/[0-9]+$/.test(path);
      return isOneIncome ? mapOperationValues(operation, electInflation) : operation;
    });
  });
}
