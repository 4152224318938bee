import { isPlainRecord, type JsonRecord } from '../foundation/jsonValues.ts';
import {
  isScenarioPatchEnvelope,
  parseScenarioPatch,
  type ScenarioPatch,
} from '../scenarios/contract.ts';
import { type LegacyActionIds, migrateLegacyActionSchedule } from './legacyActionIds.ts';
import {
  mapOperations,
  mapOperationValues,
  mapScenarioPatches,
  withMember,
} from './storedScenarios.ts';

/**
 * The plan being migrated, and its version. Scenario patches made for another plan or version are
 * left as they are.
 */
export interface SourcePlan {
  readonly id: unknown;
  readonly schemaVersion: number;
}

const SCHEDULE_PATH = '/strategies/retirementActions';

/**
 * The schedules of retirement actions in the plan's scenarios, and those that they replace. Patches
 * for another plan or version are left out.
 */
export function collectScenarioActionSchedules(
  scenarios: unknown,
  source: SourcePlan,
): (readonly unknown[])[] {
  const patches = Array.isArray(scenarios)
    ? scenarios.filter(isPlainRecord).map(({ patch }) => patch)
    : [];
  return patches
    .flatMap((patch): unknown[] => {
      const envelope = envelopeFor(patch, source);
      if (envelope !== null) {
        return envelope.operations.flatMap((operation) => [
          operation.before.present && scheduleAt(operation.path, operation.before.value),
          operation.op === 'set' && scheduleAt(operation.path, operation.value),
        ]);
      }
      const isOlderKind = isPlainRecord(patch) && !isScenarioPatchEnvelope(patch);
      return isOlderKind ? [scheduleAt('/strategies', patch['strategies'])] : [];
    })
    .filter((schedule) => Array.isArray(schedule));
}

/**
 * Gives the aggregate actions in scenarios their ids from `ids`, so that a copy of a plan's action
 * has the same id as the original.
 */
export function migrateScenarioActionArrays(
  scenarios: unknown,
  ids: LegacyActionIds,
  planSchedule: unknown,
  source: SourcePlan,
): unknown {
  return mapScenarioPatches(scenarios, (patch) => {
    if (!isScenarioPatchEnvelope(patch)) return migrateLegacyPatchActionSchedule(patch, ids);
    return envelopeFor(patch, source) === null
      ? patch
      : migrateCanonicalScenarioPatch(patch, ids, planSchedule);
  });
}

/**
 * Migrates the actions in a patch, and those that it replaces. The patch then describes the
 * migrated plan, so `rebindScenarioPatchesToPlan` must update its `base`.
 */
export function migrateCanonicalScenarioPatch(
  patch: JsonRecord,
  ids: LegacyActionIds,
  planSchedule: unknown,
): JsonRecord {
  if (!Array.isArray(patch['operations'])) return patch;
  return mapOperations(patch, patch['operations'], (operation) => {
    const { op, path, before } = operation;
    const migrated = mapOperationValues(operation, (value) =>
      migrateScenarioOperationValue(path, value, ids, planSchedule),
    );
    if (path !== SCHEDULE_PATH) return migrated;
    // A migrated plan always has `retirementActions`, if only an empty list. So `before` must not
    // say that the list is absent.
    const isAbsentBefore = isPlainRecord(before) && before['present'] === false;
    const present = isAbsentBefore
      ? { ...migrated, before: { present: true, value: [] } }
      : migrated;
    return op === 'remove' ? { op: 'set', path, before: present['before'], value: [] } : present;
  });
}

export function migrateScenarioOperationValue(
  path: unknown,
  value: unknown,
  ids: LegacyActionIds,
  planSchedule: unknown,
): unknown {
  if (path === SCHEDULE_PATH) return migrateLegacyActionSchedule(value, ids);
  if (path !== '/strategies' || !isPlainRecord(value)) return value;
  const schedule = value['retirementActions'];
  return withMember(
    value,
    'retirementActions',
    schedule === undefined ? planSchedule : migrateLegacyActionSchedule(schedule, ids),
  );
}

export function migrateLegacyPatchActionSchedule(
  patch: JsonRecord,
  ids: LegacyActionIds,
): JsonRecord {
  const { strategies } = patch;
  if (!isPlainRecord(strategies)) return patch;
  const schedule = migrateLegacyActionSchedule(strategies['retirementActions'], ids);
  return withMember(patch, 'strategies', withMember(strategies, 'retirementActions', schedule));
}

function envelopeFor(patch: unknown, source: SourcePlan): ScenarioPatch | null {
  if (!isScenarioPatchEnvelope(patch)) return null;
  const parse = parseScenarioPatch(patch);
  if (!parse.ok) return null;
  const { planId, planSchemaVersion } = parse.patch.base;
  return planId === source.id && planSchemaVersion === source.schemaVersion ? parse.patch : null;
}

function scheduleAt(path: string, value: unknown): unknown {
  if (path === SCHEDULE_PATH) return value;
  return path === '/strategies' && isPlainRecord(value) ? value['retirementActions'] : null;
}
