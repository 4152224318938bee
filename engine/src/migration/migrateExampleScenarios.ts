import { canonicalStoredJson } from '../foundation/canonicalJson.ts';
import { isPlainRecord, type JsonRecord, stringField } from '../foundation/jsonValues.ts';
import { scenarioDocument } from './scenarioDocument.ts';
import {
  type ContractSort,
  changesContracts,
  EMPTY_SORT,
  type ExampleContext,
  exampleContextOf,
  isEmptied,
  migrateExampleHealthcare,
  sortExampleContracts,
  withRemoval,
  withRemovalNoted,
} from './sortExampleContracts.ts';
import { mapUnlessSame, presentBefore, withMember } from './storedScenarios.ts';

/**
 * The plan on which the scenarios are based: `context` is from before its migration, `healthcare`
 * from after it.
 */
interface MigratedBase {
  readonly context: ExampleContext;
  readonly healthcare: JsonRecord;
}

/** A scenario, with what became of its contracts. */
export interface ScenarioFact {
  readonly id: string;
  readonly name: string;
  readonly sorted: ContractSort;
}

/**
 * Migrates the contracts in stored scenarios. The contracts that a scenario adds are compared with
 * the plan that the scenario describes. The contracts that they replace are compared with the base
 * plan.
 */
export function migrateScenarioExampleContracts(
  document: JsonRecord,
  baseContext: ExampleContext,
  baseHealthcareAfter: JsonRecord,
): { readonly scenarios: unknown; readonly facts: readonly ScenarioFact[] } {
  const { scenarios } = document;
  if (!Array.isArray(scenarios)) return { scenarios, facts: [] };
  const base = { context: baseContext, healthcare: baseHealthcareAfter };
  const facts: ScenarioFact[] = [];
  const migrated = mapUnlessSame<unknown>(scenarios, (scenario) => {
    if (!isPlainRecord(scenario) || !isPlainRecord(scenario['patch'])) return scenario;
    const { patch } = scenario;
    const context = exampleContextOf(scenarioDocument(document, patch));
    if (context === null) return scenario;
    const result = Array.isArray(patch['operations'])
      ? migrateEnvelope(patch, patch['operations'], context, base)
      : migrateOverride(patch, context, base);
    if (result.sorted !== null) {
      facts.push({
        id: stringField(scenario, 'id'),
        name: stringField(scenario, 'name'),
        sorted: result.sorted,
      });
    }
    return withMember(scenario, 'patch', result.patch);
  });
  return { scenarios: migrated, facts };
}

interface MigratedPatch {
  readonly patch: JsonRecord;
  /** Null for a scenario of the older kind that has no contracts. */
  readonly sorted: ContractSort | null;
}

function migrateOverride(
  patch: JsonRecord,
  context: ExampleContext,
  base: MigratedBase,
): MigratedPatch {
  const { expenses } = patch;
  const healthcare = isPlainRecord(expenses) ? expenses['healthcare'] : undefined;
  const acaYears = isPlainRecord(healthcare) ? healthcare['acaYears'] : undefined;
  if (!isPlainRecord(expenses) || !isPlainRecord(healthcare) || !Array.isArray(acaYears)) {
    return { patch, sorted: null };
  }
  const sorted = sortExampleContracts(acaYears, context);
  if (!changesContracts(sorted)) return { patch, sorted };
  const migrated = withRemovalNoted(
    { ...healthcare, acaYears: sorted.contracts },
    // The scenario's `acaYearsRemoved` replaces the plan's, so it must contain the plan's entries,
    // too.
    base.healthcare['acaYearsRemoved'],
    sorted,
  );
  return { patch: { ...patch, expenses: { ...expenses, healthcare: migrated } }, sorted };
}

const CONTRACTS_PATH = '/expenses/healthcare/acaYears';
const REMOVALS_PATH = '/expenses/healthcare/acaYearsRemoved';

function migrateEnvelope(
  patch: JsonRecord,
  operations: readonly unknown[],
  context: ExampleContext,
  base: MigratedBase,
): MigratedPatch {
  let sorted = EMPTY_SORT;
  const notesRemovals = operations.some(
    (operation) => isPlainRecord(operation) && operation['path'] === REMOVALS_PATH,
  );
  const migrated = operations.flatMap((operation: unknown): unknown[] => {
    if (!isPlainRecord(operation)) return [operation];
    const { op, path, value } = operation;
    // Operations are stored in the order of their paths. So the one on the contracts came before
    // this one, and has set `sorted`.
    if (path === REMOVALS_PATH) return [migrateRemovals(operation, sorted, base)];
    const rebased = withMigratedBefore(operation, base.context);
    const written = op === 'set' ? migrateContractsAt(path, value, context, true) : null;
    if (rebased === null) return [];
    if (written === null) return [rebased];
    sorted = written.sorted;
    const changed = withMember(rebased, 'value', written.value);
    const isOpenNote = path === CONTRACTS_PATH && sorted.removedYears.length > 0 && !notesRemovals;
    if (!isOpenNote) return [changed];
    const removals = withRemoval(base.healthcare['acaYearsRemoved'], sorted);
    const before = removalsIn(base.healthcare);
    return [changed, { op: 'set', path: REMOVALS_PATH, before, value: removals }];
  });
  const isChanged =
    migrated.length !== operations.length ||
    migrated.some((operation, index) => operation !== operations[index]);
  return { patch: isChanged ? { ...patch, operations: migrated } : patch, sorted };
}

/**
 * Migrates the value that an operation replaces, because the base plan's contracts were migrated,
 * too. Null if the operation has nothing left to do.
 */
function withMigratedBefore(operation: JsonRecord, baseContext: ExampleContext): JsonRecord | null {
  const before = presentBefore(operation);
  const { op, path } = operation;
  const migrated = before && migrateContractsAt(path, before['value'], baseContext, false);
  if (before === null || migrated === null) return operation;
  const isGone = path === CONTRACTS_PATH && isEmptied(migrated.sorted);
  // The plan has no contracts left for the scenario to remove.
  if (isGone && op === 'remove') return null;
  return isGone
    ? { ...operation, before: { present: false } }
    : withMember(operation, 'before', withMember(before, 'value', migrated.value));
}

/** Migrates the contracts in a value at `path`. Null if there is no place for contracts in it. */
function migrateContractsAt(
  path: unknown,
  value: unknown,
  context: ExampleContext,
  keepEmpty: boolean,
): { readonly value: unknown; readonly sorted: ContractSort } | null {
  if (path === CONTRACTS_PATH && Array.isArray(value)) {
    const sorted = sortExampleContracts(value, context);
    return { value: changesContracts(sorted) ? sorted.contracts : value, sorted };
  }
  if (path === '/expenses/healthcare' && isPlainRecord(value)) {
    const { healthcare, sorted } = migrateExampleHealthcare(value, context, keepEmpty);
    return { value: healthcare, sorted };
  }
  if (path !== '/expenses' || !isPlainRecord(value)) return null;
  const inHealthcare = migrateContractsAt(
    '/expenses/healthcare',
    value['healthcare'],
    context,
    keepEmpty,
  );
  return (
    inHealthcare && {
      value: withMember(value, 'healthcare', inHealthcare.value),
      sorted: inHealthcare.sorted,
    }
  );
}

/**
 * Migrates a scenario's operation on `acaYearsRemoved`, which replaces the plan's. Adds an entry
 * for the contracts that the migration removed from the scenario.
 */
function migrateRemovals(
  operation: JsonRecord,
  sorted: ContractSort,
  { context, healthcare }: MigratedBase,
): JsonRecord {
  const stored = removalsIn(context.healthcare);
  const isStale =
    healthcare['acaYearsRemoved'] !== context.healthcare['acaYearsRemoved'] &&
    canonicalStoredJson(operation['before']) === canonicalStoredJson(stored);
  const rebased = isStale ? { ...operation, before: removalsIn(healthcare) } : operation;
  return operation['op'] === 'set' && sorted.removedYears.length > 0
    ? { ...rebased, value: withRemoval(operation['value'], sorted) }
    : rebased;
}

/** The `before` of an operation on `acaYearsRemoved`. */
function removalsIn({ acaYearsRemoved }: JsonRecord): JsonRecord {
  return acaYearsRemoved === undefined
    ? { present: false }
    : { present: true, value: acaYearsRemoved };
}
