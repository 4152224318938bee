/*
 * Sorts the stored marketplace contracts of an example plan into those rewritten to follow the
 * premium field, those removed and those kept, and reports the years concerned as repairs. The
 * base plan goes first, because scenarios build on its migrated healthcare, above all on its notes
 * of removed years. Each scenario is then judged by the household, premium and inflation of the
 * plan it describes, whether it is stored as a merged override or as a list of operations. Changes
 * are made on copies, and comparing object identity shows whether anything changed.
 */
import { deepMerge } from '../scenarios/legacyOverride.ts';
import { decodeScenarioPointer } from '../scenarios/pointer.ts';
import { removeAt, setAt } from '../scenarios/valuesAtPaths.ts';
import {
  cameFromExampleRecipe,
  EXAMPLE_RECIPE_FIRST_YEAR,
  exampleRecipeAmount,
  exampleRecipeMatcher,
  type RecipePerson,
  recipePeople,
  v5PricedExampleContract,
} from './exampleRecipe.ts';
import { cloneJson, isPlainRecord, type JsonRecord, stringField } from './jsonValues.ts';
import type { ContractYears, PlanRepair } from './planRepairs.ts';
import { presentBefore, withMember } from './storedScenarios.ts';

/**
 * What the recognition of example contracts depends on. The base plan has one context and each
 * readable scenario its own, since a scenario may change the household, premium or inflation.
 */
interface ExampleContext {
  readonly household: JsonRecord;
  readonly people: readonly RecipePerson[];
  /**
   * Kept as stored; sortExampleContracts tests whether it is a number before it works out old
   * prices.
   */
  readonly premium: unknown;
  /** Null where the plan's inflation cannot be read. */
  readonly planGrowth: number | null;
  /**
   * Decides only which years are reported; the contracts come out the same with or without it.
   */
  readonly applyAcaCredit: boolean;
}

/**
 * The outcome for one stored list. The contracts keep their stored order, and the years are
 * ascending, with a year repeated where several contracts share it. Contracts without a covered
 * year are kept but appear in no list of years.
 */
interface ContractSort {
  readonly contracts: readonly unknown[];
  /** Now follow the plan's premium. */
  readonly rewrittenYears: readonly number[];
  /** Those of them that used to be left out. */
  readonly rewrittenLeftOutYears: readonly number[];
  /**
   * Years of contracts that are gone from the list, also noted in the plan under acaYearsRemoved.
   */
  readonly removedYears: readonly number[];
  /**
   * Kept contracts with premiums of their own that the old engine left out although the credit was
   * on.
   */
  readonly nowPricedYears: readonly number[];
  /**
   * Kept contracts with premiums of their own that the old engine did price while the credit was
   * on.
   */
  readonly keptEditedYears: readonly number[];
}

/**
 * Stands for a healthcare record or scenario without a list of contracts; it counts as no change
 * and yields no repairs.
 */
const EMPTY_SORT: ContractSort = {
  contracts: [],
  rewrittenYears: [],
  rewrittenLeftOutYears: [],
  removedYears: [],
  nowPricedYears: [],
  keptEditedYears: [],
};

/**
 * A fact is recorded even where a scenario's contracts did not change, since kept contracts may
 * still need reporting.
 */
interface ScenarioFact {
  readonly id: string;
  readonly name: string;
  readonly sorted: ContractSort;
}

/**
 * Brings a plan that came from a library example from version 5 to 6: marketplace contracts that
 * the example wrote out follow the plan's premium field from now on, those that no longer match it
 * go, and what the user entered or edited stays.
 */
export function exampleMigration(document: JsonRecord): {
  readonly doc: JsonRecord;
  readonly repairs: readonly PlanRepair[];
} {
  const { exampleSourceId, expenses } = document;
  const context = exampleContextOf(document);
  const healthcare = isPlainRecord(expenses) ? expenses['healthcare'] : undefined;
  // A plan that did not come from an example, or cannot be read far enough, is returned as the
  // same object.
  if (typeof exampleSourceId !== 'string' || context === null || !isPlainRecord(healthcare)) {
    return { doc: document, repairs: [] };
  }
  const base = migrateExampleHealthcare(healthcare, context, false);
  // Gets the document as it was stored, because scenarios are matched against the old contracts,
  // but the base healthcare as migrated, because their notes of removals continue from it.
  const variants = migrateScenarioExampleContracts(document, context, base.healthcare);
  // The cast holds because healthcare could only be read as a record from expenses that is a
  // record itself.
  const newExpenses = withMember(expenses as JsonRecord, 'healthcare', base.healthcare);
  return {
    doc: withMember(withMember(document, 'expenses', newExpenses), 'scenarios', variants.scenarios),
    repairs: [
      ...repairsOf(base.sorted, exampleSourceId),
      ...variants.facts.flatMap(({ id, name, sorted }) =>
        repairsOf(sorted, exampleSourceId, { id, name }),
      ),
    ],
  };
}

/** Null where the household or its healthcare cannot be read. */
export function exampleContextOf({
  household,
  expenses,
  assumptions,
}: JsonRecord): ExampleContext | null {
  const people = recipePeople(household);
  const healthcare = isPlainRecord(expenses) ? expenses['healthcare'] : undefined;
  if (!isPlainRecord(household) || people === null || !isPlainRecord(healthcare)) return null;
  return {
    household,
    people,
    premium: healthcare['pre65MonthlyPremiumPerPerson'],
    planGrowth: storedHealthcareGrowth(assumptions),
    applyAcaCredit: healthcare['applyAcaCredit'] === true,
  };
}

function storedHealthcareGrowth(assumptions: unknown): number | null {
  const { inflationPct, healthcareExtraInflationPct } = isPlainRecord(assumptions)
    ? assumptions
    : {};
  if (typeof inflationPct !== 'number' || typeof healthcareExtraInflationPct !== 'number') {
    return null;
  }
  // The yearly growth factor: 3 percent inflation and 2 percent extra give 1.05.
  const growth = 1 + (inflationPct + healthcareExtraInflationPct) / 100;
  return Number.isFinite(growth) ? growth : null;
}

/**
 * The first case that fits decides: no covered year keeps the contract, a match with the recipe
 * rewrites it, an example contract that the old engine left out goes, and the rest stays as
 * stored.
 */
export function sortExampleContracts(
  stored: readonly unknown[],
  context: ExampleContext,
): ContractSort {
  const { people, premium, planGrowth, household, applyAcaCredit } = context;
  // Built once from the whole stored list, before any contract is rewritten, so the outcome for
  // one contract does not depend on those handled before it.
  const isRecipe = exampleRecipeMatcher(premium, planGrowth, stored, people);
  const contracts: unknown[] = [];
  const years = {
    rewrittenYears: [] as number[],
    rewrittenLeftOutYears: [] as number[],
    removedYears: [] as number[],
    nowPricedYears: [] as number[],
    keptEditedYears: [] as number[],
  };
  for (const contract of stored) {
    const year = isPlainRecord(contract) ? contract['year'] : undefined;
    if (!isPlainRecord(contract) || !isCovered(year)) {
      contracts.push(contract);
      continue;
    }
    // Neither holds where the old engine's premium cannot be worked out.
    const wasPriced =
      typeof premium === 'number' && planGrowth !== null
        ? v5PricedExampleContract(contract, household, people, premium, planGrowth)
        : null;
    // Looks at the form alone and ignores whether the facts in the contract agree with the people.
    // That is not enough by itself: the old engine must also have priced the contract.
    const hasRecipeForm = exampleRecipeAmount(contract, people, { comparesFacts: false }) !== null;
    if (isRecipe(contract) || (hasRecipeForm && wasPriced === true)) {
      contracts.push(premiumFieldForm(contract));
      years.rewrittenYears.push(year);
      if (applyAcaCredit && wasPriced === false) years.rewrittenLeftOutYears.push(year);
      continue;
    }
    // A contract with its own premiumBasis member is neither removed nor reported as entered or
    // edited.
    const isStated = !Object.hasOwn(contract, 'premiumBasis');
    // Compared with false on purpose: null means that the old premium is unknown, and then the
    // contract is kept.
    if (isStated && wasPriced === false && cameFromExampleRecipe(contract)) {
      years.removedYears.push(year);
      continue;
    }
    contracts.push(contract);
    if (isStated && applyAcaCredit && wasPriced !== null) {
      (wasPriced ? years.keptEditedYears : years.nowPricedYears).push(year);
    }
  }
  // The comparison function is needed because the default sort compares numbers as text.
  // contractYears takes the first and last entry as the span, so 2031 and 2027 must become 2027
  // and 2031.
  for (const list of Object.values(years)) list.sort((a, b) => a - b);
  return { contracts, ...years };
}

/** The engine derives region, tax family and premiums of such a contract on every run. */
function premiumFieldForm(contract: JsonRecord): JsonRecord {
  // Only these members survive. Anything else in the contract is dropped, stated premiums
  // included, so a member that must outlast the rewrite has to be listed here.
  const { year, taxExemptInterest, foreignExclusionAddback, assertions } = contract;
  return {
    year,
    premiumBasis: 'premiumField',
    taxExemptInterest,
    foreignExclusionAddback,
    assertions,
  };
}

/**
 * A year stored as text, such as "2027", is not an integer and so is not covered.
 */
function isCovered(year: unknown): year is number {
  return Number.isInteger(year) && Number(year) >= EXAMPLE_RECIPE_FIRST_YEAR;
}

/**
 * With keepEmpty false, a list that loses its last contract disappears together with its key; with
 * true it stays as an empty list.
 */
export function migrateExampleHealthcare(
  healthcare: JsonRecord,
  context: ExampleContext,
  keepEmpty: boolean,
): { readonly healthcare: JsonRecord; readonly sorted: ContractSort } {
  const { acaYears, ...rest } = healthcare;
  if (!Array.isArray(acaYears)) return { healthcare, sorted: EMPTY_SORT };
  const sorted = sortExampleContracts(acaYears, context);
  // The same healthcare object goes back, yet the sorting goes with it, because contracts that
  // were only kept can still produce repairs.
  if (!changesContracts(sorted)) return { healthcare, sorted };
  const migrated =
    sorted.contracts.length > 0 || keepEmpty ? { ...healthcare, acaYears: sorted.contracts } : rest;
  return {
    healthcare:
      sorted.removedYears.length > 0
        ? { ...migrated, acaYearsRemoved: withRemoval(healthcare['acaYearsRemoved'], sorted) }
        : migrated,
    sorted,
  };
}

/** The stored scenarios with their own contracts migrated, each as the plan that it describes. */
export function migrateScenarioExampleContracts(
  document: JsonRecord,
  baseContext: ExampleContext,
  baseHealthcareAfter: JsonRecord,
): { readonly scenarios: unknown; readonly facts: readonly ScenarioFact[] } {
  const { scenarios } = document;
  if (!Array.isArray(scenarios)) return { scenarios, facts: [] };
  const facts: ScenarioFact[] = [];
  const migrated = scenarios.map((scenario: unknown) => {
    if (!isPlainRecord(scenario) || !isPlainRecord(scenario['patch'])) return scenario;
    const { patch } = scenario;
    // Built from the original document, so that the scenario's contracts are compared with the
    // premium and people they were stored beside.
    const context = exampleContextOf(scenarioDocument(document, patch));
    if (context === null) return scenario;
    // A patch with a list of operations is an envelope; any other record is an override that is
    // merged into the plan.
    const result = Array.isArray(patch['operations'])
      ? migrateEnvelope(patch, patch['operations'], context, baseContext, baseHealthcareAfter)
      : migrateOverride(patch, context, baseHealthcareAfter);
    if (result.sorted !== null) {
      facts.push({
        id: stringField(scenario, 'id'),
        name: stringField(scenario, 'name'),
        sorted: result.sorted,
      });
    }
    return withMember(scenario, 'patch', result.patch);
  });
  const isChanged = migrated.some((scenario, index) => scenario !== scenarios[index]);
  return { scenarios: isChanged ? migrated : scenarios, facts };
}

/** As much of a scenario's plan as its contracts depend on. */
export function scenarioDocument(
  { household, expenses, assumptions }: JsonRecord,
  patch: JsonRecord,
): JsonRecord {
  const base = { household, expenses, assumptions };
  const { operations } = patch;
  if (!Array.isArray(operations)) {
    const merged = deepMerge(base, patch);
    return isPlainRecord(merged) ? merged : base;
  }
  // The operations below write in place, so they need a copy; otherwise one scenario would change
  // the base plan and every scenario after it.
  const document: JsonRecord = cloneJson(base);
  // Applied in stored order, so a later operation sees and can replace what an earlier one wrote.
  // Operations that are not records, have an unusable path or are neither set nor remove have no
  // effect.
  for (const operation of operations.filter(isPlainRecord)) {
    const { op, path, value } = operation;
    // Also refuses names that all records inherit: a stored path must not write to those.
    const segments = typeof path === 'string' ? decodeScenarioPointer(path) : null;
    if (segments === null) continue;
    if (op === 'set') setAt(document, segments, value);
    if (op === 'remove') removeAt(document, segments);
  }
  return document;
}

interface MigratedPatch {
  readonly patch: JsonRecord;
  /** Null where the scenario says nothing of contracts. */
  readonly sorted: ContractSort | null;
}

function migrateOverride(
  patch: JsonRecord,
  context: ExampleContext,
  { acaYearsRemoved }: JsonRecord,
): MigratedPatch {
  const { expenses } = patch;
  const healthcare = isPlainRecord(expenses) ? expenses['healthcare'] : undefined;
  const acaYears = isPlainRecord(healthcare) ? healthcare['acaYears'] : undefined;
  if (!isPlainRecord(expenses) || !isPlainRecord(healthcare) || !Array.isArray(acaYears)) {
    return { patch, sorted: null };
  }
  const sorted = sortExampleContracts(acaYears, context);
  if (!changesContracts(sorted)) return { patch, sorted };
  // The list stays even when it is empty. Without the key, the merge would let the plan's own
  // contracts show through in the scenario.
  const migrated = { ...healthcare, acaYears: sorted.contracts };
  // A scenario's list replaces the plan's, so it goes on from there.
  const noted =
    sorted.removedYears.length > 0
      ? { ...migrated, acaYearsRemoved: withRemoval(acaYearsRemoved, sorted) }
      : migrated;
  return { patch: { ...patch, expenses: { ...expenses, healthcare: noted } }, sorted };
}

const CONTRACTS_PATH = '/expenses/healthcare/acaYears';

function migrateEnvelope(
  patch: JsonRecord,
  operations: readonly unknown[],
  context: ExampleContext,
  baseContext: ExampleContext,
  { acaYearsRemoved }: JsonRecord,
): MigratedPatch {
  // Where several operations write contracts, the last one counts, as it does when they are
  // applied.
  let sorted = EMPTY_SORT;
  const migrated = operations.flatMap((operation: unknown): unknown[] => {
    if (!isPlainRecord(operation)) return [operation];
    const { op, path } = operation;
    // An empty list is kept, because a set operation without a value would no longer say that the
    // scenario has no contracts.
    const written =
      op === 'set' ? migrateValueAt(path, operation['value'], context, true) : UNTOUCHED;
    // The two sides need different contexts: the new value belongs to the scenario's plan, the
    // value before it to the base plan.
    const changed = withBaseBefore(
      written.sorted === null ? operation : withMember(operation, 'value', written.value),
      baseContext,
    );
    if (written.sorted === null) return [changed];
    sorted = written.sorted;
    // Only a write of the list itself needs a separate operation for the note. Where the whole
    // healthcare or expenses is written, migrateExampleHealthcare has already put the note inside
    // the value.
    if (path !== CONTRACTS_PATH || sorted.removedYears.length === 0) return [changed];
    // Its before states what the migrated base plan holds, which may already include a note added
    // by this same migration.
    const removal = {
      op: 'set',
      path: '/expenses/healthcare/acaYearsRemoved',
      before:
        acaYearsRemoved === undefined
          ? { present: false }
          : { present: true, value: acaYearsRemoved },
      value: withRemoval(acaYearsRemoved, sorted),
    };
    return [changed, removal];
  });
  const isChanged =
    migrated.length !== operations.length ||
    migrated.some((operation, index) => operation !== operations[index]);
  return { patch: isChanged ? { ...patch, operations: migrated } : patch, sorted };
}

/** What an operation replaces is the base plan's, whose contracts have changed too. */
function withBaseBefore(operation: JsonRecord, baseContext: ExampleContext): JsonRecord {
  const before = presentBefore(operation);
  if (before === null) return operation;
  // Uses the base context and drops empty lists, just as the base plan was migrated. If its only
  // contract was removed, the plan has no list any more and the operation must say that nothing
  // was present.
  const { value } = migrateValueAt(operation['path'], before['value'], baseContext, false);
  return value === undefined
    ? { ...operation, before: { present: false } }
    : withMember(operation, 'before', withMember(before, 'value', value));
}

interface MigratedValue {
  /** Undefined where no contract is left and an empty list is not kept. */
  readonly value: unknown;
  readonly sorted: ContractSort | null;
}

/**
 * Its value is not used: sorted being null makes migrateEnvelope keep the operation's own value.
 */
const UNTOUCHED: MigratedValue = { value: undefined, sorted: null };

/**
 * Contracts can be written at three depths: as the list, within healthcare or within expenses.
 * Other paths, those inside a single contract included, pass with their value as it is.
 */
function migrateValueAt(
  path: unknown,
  value: unknown,
  context: ExampleContext,
  keepEmpty: boolean,
): MigratedValue {
  if (path === CONTRACTS_PATH && Array.isArray(value)) {
    const sorted = sortExampleContracts(value, context);
    if (!changesContracts(sorted)) return { value, sorted };
    const isGone = sorted.contracts.length === 0 && !keepEmpty;
    return { value: isGone ? undefined : sorted.contracts, sorted };
  }
  if (path === '/expenses/healthcare' && isPlainRecord(value)) {
    const { healthcare, sorted } = migrateExampleHealthcare(value, context, keepEmpty);
    return { value: healthcare, sorted };
  }
  if (path === '/expenses' && isPlainRecord(value) && isPlainRecord(value['healthcare'])) {
    const { healthcare, sorted } = migrateExampleHealthcare(
      value['healthcare'],
      context,
      keepEmpty,
    );
    return { value: withMember(value, 'healthcare', healthcare), sorted };
  }
  return { value, sorted: null };
}

/**
 * Years that are merely reported, as now priced or kept after an edit, do not count, since their
 * contracts stay as stored.
 */
function changesContracts({ rewrittenYears, removedYears }: ContractSort): boolean {
  return rewrittenYears.length > 0 || removedYears.length > 0;
}

/**
 * Adds to earlier notes and never edits them. Removing 2028 and 2029 appends one entry with both
 * years; a stored value that is not a list is replaced.
 */
function withRemoval(acaYearsRemoved: unknown, { removedYears }: ContractSort): unknown[] {
  const earlier = Array.isArray(acaYearsRemoved) ? acaYearsRemoved : [];
  return [...earlier, { edit: 'exampleNoLongerMatched', years: removedYears }];
}

function repairsOf(
  sorted: ContractSort,
  exampleSourceId: string,
  scenario?: { readonly id: string; readonly name: string },
): PlanRepair[] {
  const ofScenario = scenario === undefined ? {} : { scenario };
  // Describes a part of the rewritten years, so it is attached to that repair and does not become
  // one of its own.
  const leftOut = contractYears(sorted.rewrittenLeftOutYears);
  const previouslyLeftOut = leftOut === null ? {} : { previouslyLeftOut: leftOut };
  const kinds = [
    ['exampleContractsFollowPremiumField', sorted.rewrittenYears, previouslyLeftOut],
    ['exampleContractsLeftOut', sorted.removedYears, {}],
    ['exampleEnteredContractsNowPriced', sorted.nowPricedYears, {}],
    ['exampleEditedContractsKept', sorted.keptEditedYears, {}],
  ] as const;
  // A kind without years yields nothing, so the result holds at most four repairs for the plan or
  // for one scenario.
  return kinds.flatMap(([kind, list, details]) => {
    const years = contractYears(list);
    return years === null ? [] : [{ kind, exampleSourceId, ...years, ...details, ...ofScenario }];
  });
}

/**
 * Expects ascending years. It counts contracts and not the length of the span: 2027 and 2029 give
 * a count of 2 from 2027 to 2029, though 2028 has none.
 */
function contractYears(years: readonly number[]): ContractYears | null {
  const [firstYear] = years;
  const lastYear = years.at(-1);
  if (firstYear === undefined || lastYear === undefined) return null;
  return { contractCount: years.length, firstYear, lastYear };
}
