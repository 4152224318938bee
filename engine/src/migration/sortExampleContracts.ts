import { isPlainRecord, type JsonRecord } from '../foundation/jsonValues.ts';
import {
  cameFromExampleRecipe,
  EXAMPLE_RECIPE_FIRST_YEAR,
  exampleRecipeAmount,
  exampleRecipeMatcher,
  type RecipeMatch,
  type RecipePerson,
  recipePeople,
  v5PricedExampleContract,
} from './exampleRecipe.ts';

/** The parts of a plan, or of a scenario's plan, from which its contracts were written. */
export interface ExampleContext {
  readonly household: JsonRecord;
  readonly people: readonly RecipePerson[];
  readonly healthcare: JsonRecord;
  /** The factor by which premiums grow each year. Null if the plan's inflation cannot be read. */
  readonly planGrowth: number | null;
}

/** Reads the context from a plan. Null if its household or healthcare cannot be read. */
export function exampleContextOf({
  household,
  expenses,
  assumptions,
}: JsonRecord): ExampleContext | null {
  const people = recipePeople(household);
  const healthcare = isPlainRecord(expenses) ? expenses['healthcare'] : undefined;
  if (!isPlainRecord(household) || people === null || !isPlainRecord(healthcare)) return null;
  return { household, people, healthcare, planGrowth: storedHealthcareGrowth(assumptions) };
}

function storedHealthcareGrowth(assumptions: unknown): number | null {
  const { inflationPct, healthcareExtraInflationPct } = isPlainRecord(assumptions)
    ? assumptions
    : {};
  if (typeof inflationPct !== 'number' || typeof healthcareExtraInflationPct !== 'number') {
    return null;
  }
  const growth = 1 + (inflationPct + healthcareExtraInflationPct) / 100;
  return Number.isFinite(growth) ? growth : null;
}

/**
 * A list of contracts after its migration, and the years of the contracts by what was done with
 * them.
 */
export interface ContractSort {
  readonly contracts: readonly unknown[];
  readonly rewrittenYears: readonly number[];
  /**
   * The `rewrittenYears` that had no premium tax credit before, because the engine of schema
   * version 5 ignored their contracts.
   */
  readonly rewrittenLeftOutYears: readonly number[];
  readonly removedYears: readonly number[];
  readonly nowPricedYears: readonly number[];
  readonly keptEditedYears: readonly number[];
}

export const EMPTY_SORT: ContractSort = {
  contracts: [],
  rewrittenYears: [],
  rewrittenLeftOutYears: [],
  removedYears: [],
  nowPricedYears: [],
  keptEditedYears: [],
};

type Outcome =
  'rewritten' | 'rewrittenLeftOut' | 'removed' | 'nowPriced' | 'keptEdited' | 'untouched';

export function sortExampleContracts(
  stored: readonly unknown[],
  context: ExampleContext,
): ContractSort {
  const { people, healthcare, planGrowth } = context;
  const premium = healthcare['pre65MonthlyPremiumPerPerson'];
  const isRecipe = exampleRecipeMatcher(premium, planGrowth, stored, people);
  const sorted = stored.map((contract) => {
    const year = isPlainRecord(contract) ? Number(contract['year']) : Number.NaN;
    return { contract, year, outcome: outcomeOf(contract, isRecipe, context) };
  });
  const yearsOf = (...outcomes: readonly Outcome[]) =>
    sorted
      .filter(({ outcome }) => outcomes.includes(outcome))
      .map(({ year }) => year)
      .sort((a, b) => a - b);
  return {
    contracts: sorted
      .filter(({ outcome }) => outcome !== 'removed')
      .map(({ contract, outcome }) =>
        outcome === 'rewritten' || outcome === 'rewrittenLeftOut'
          ? premiumFieldForm(contract)
          : contract,
      ),
    rewrittenYears: yearsOf('rewritten', 'rewrittenLeftOut'),
    rewrittenLeftOutYears: yearsOf('rewrittenLeftOut'),
    removedYears: yearsOf('removed'),
    nowPricedYears: yearsOf('nowPriced'),
    keptEditedYears: yearsOf('keptEdited'),
  };
}

function outcomeOf(
  contract: unknown,
  isRecipe: RecipeMatch,
  { household, people, healthcare, planGrowth }: ExampleContext,
): Outcome {
  if (!isPlainRecord(contract) || Object.hasOwn(contract, 'premiumBasis')) return 'untouched';
  const { year } = contract;
  if (!Number.isInteger(year) || Number(year) < EXAMPLE_RECIPE_FIRST_YEAR) return 'untouched';
  const premium = healthcare['pre65MonthlyPremiumPerPerson'];
  const hasCredit = healthcare['applyAcaCredit'] === true;
  // Null if it is unknown which premium the old engine expected.
  const wasPriced =
    typeof premium === 'number' && planGrowth !== null
      ? v5PricedExampleContract(contract, household, people, premium, planGrowth)
      : null;

  const hasRecipeForm = exampleRecipeAmount(contract, people, { comparesFacts: false }) !== null;
  if (isRecipe(contract) || (hasRecipeForm && wasPriced === true)) {
    return hasCredit && wasPriced === false ? 'rewrittenLeftOut' : 'rewritten';
  }
  if (wasPriced === false && cameFromExampleRecipe(contract)) return 'removed';
  if (wasPriced === null || !hasCredit) return 'untouched';
  return wasPriced ? 'keptEdited' : 'nowPriced';
}

/**
 * The contract with the basis `premiumField`, for which the engine derives region, tax family and
 * premiums on every run.
 */
function premiumFieldForm(contract: unknown): JsonRecord {
  const { year, taxExemptInterest, foreignExclusionAddback, assertions } = isPlainRecord(contract)
    ? contract
    : {};
  return {
    year,
    premiumBasis: 'premiumField',
    taxExemptInterest,
    foreignExclusionAddback,
    assertions,
  };
}

/** Migrates the contracts in `healthcare`, which stays the same object if none has to change. */
export function migrateExampleHealthcare(
  healthcare: JsonRecord,
  context: ExampleContext,
  keepEmpty: boolean,
): { readonly healthcare: JsonRecord; readonly sorted: ContractSort } {
  const { acaYears, ...withoutContracts } = healthcare;
  if (!Array.isArray(acaYears)) return { healthcare, sorted: EMPTY_SORT };
  const sorted = sortExampleContracts(acaYears, context);
  if (!changesContracts(sorted)) return { healthcare, sorted };
  const migrated =
    isEmptied(sorted) && !keepEmpty
      ? withoutContracts
      : { ...healthcare, acaYears: sorted.contracts };
  return { healthcare: withRemovalNoted(migrated, healthcare['acaYearsRemoved'], sorted), sorted };
}

export function changesContracts({ rewrittenYears, removedYears }: ContractSort): boolean {
  return rewrittenYears.length > 0 || removedYears.length > 0;
}

export function isEmptied(sorted: ContractSort): boolean {
  return changesContracts(sorted) && sorted.contracts.length === 0;
}

export function withRemovalNoted(
  healthcare: JsonRecord,
  earlier: unknown,
  sorted: ContractSort,
): JsonRecord {
  if (sorted.removedYears.length === 0) return healthcare;
  return { ...healthcare, acaYearsRemoved: withRemoval(earlier, sorted) };
}

/** The entries of `acaYearsRemoved` with one more, for the contracts that the migration removed. */
export function withRemoval(earlier: unknown, { removedYears }: ContractSort): unknown[] {
  return [
    ...(Array.isArray(earlier) ? earlier : []),
    { edit: 'exampleNoLongerMatched', years: removedYears },
  ];
}
