import { canonicalStoredJson } from '../foundation/canonicalJson.ts';
import { isPlainRecord, type JsonRecord } from '../foundation/jsonValues.ts';

// Up to schema version 5, a library example calculated its marketplace contracts from the plan's
// pre-65 premium and stored them in full. That rule is called the recipe here. This file recognizes
// its contracts by their figures.

/**
 * The year in which the recipe used the plan's own premium. In later years it let the premium grow.
 */
export const EXAMPLE_RECIPE_FIRST_YEAR = 2026;

/** Premiums were rounded to the cent. */
const EXAMPLE_RECIPE_DOLLAR_TOLERANCE = 0.01;

const NOT_APPLICABLE = { state: 'notApplicable', amount: null };

const EXAMPLE_RECIPE_CONTRACT_FACTS: JsonRecord = {
  taxExemptInterest: NOT_APPLICABLE,
  foreignExclusionAddback: NOT_APPLICABLE,
  assertions: {
    coverageEligibility: 'supported',
    form8814: 'notApplicable',
    specialAllocation: 'notApplicable',
    marriedFilingSeparatelyException: 'notApplicable',
    selfEmployedHealthInsuranceDeduction: 'notApplicable',
    otherMaterialFacts: 'none',
  },
};

export interface RecipePerson {
  readonly id: string;
  readonly birthYear: number;
  readonly birthMonth: number;
  readonly planningAge: number;
}

/** The household's people. Null if they cannot all be read. */
export function recipePeople(household: unknown): RecipePerson[] | null {
  const people = isPlainRecord(household) ? household['people'] : undefined;
  if (!Array.isArray(people)) return null;
  const read = people.flatMap((person: unknown): RecipePerson[] => {
    const { id, dob, longevity } = isPlainRecord(person) ? person : {};
    const planningAge = isPlainRecord(longevity) ? longevity['planningAge'] : undefined;
    if (typeof id !== 'string' || typeof dob !== 'string' || typeof planningAge !== 'number') {
      return [];
    }
    const [, year, month] = /^([0-9]{4})-([0-9]{2})-/.exec(dob) ?? [];
    if (year === undefined) return [];
    return [{ id, birthYear: Number(year), birthMonth: Number(month), planningAge }];
  });
  return read.length === people.length ? read : null;
}

export type RecipeMatch = (contract: unknown) => boolean;

/**
 * Returns a function that recognizes the contracts that the recipe wrote for these people from this
 * premium.
 */
export function exampleRecipeMatcher(
  premium: unknown,
  planGrowth: number | null,
  contracts: readonly unknown[],
  people: readonly RecipePerson[],
): RecipeMatch {
  if (typeof premium !== 'number' || premium <= 0) return () => false;
  const shaped = contracts.flatMap((contract) => {
    const amount = exampleRecipeAmount(contract, people);
    return amount === null ? [] : [{ year: contractYear(contract), amount }];
  });
  const growth = exampleRecipeGrowth(shaped, premium, planGrowth);
  return (contract) => {
    const amount = exampleRecipeAmount(contract, people);
    return amount !== null && fitsRecipeDollars(amount, contractYear(contract), premium, growth);
  };
}

/** The one monthly premium of a contract that has the recipe's form, or null. */
export function exampleRecipeAmount(
  contract: unknown,
  people: readonly RecipePerson[],
  { comparesFacts = true } = {},
): number | null {
  if (!isPlainRecord(contract) || Object.hasOwn(contract, 'premiumBasis')) return null;
  const { year, taxFamilyMembers, coveredMembers } = contract;
  if (!Number.isInteger(year)) return null;
  if (comparesFacts && !hasRecipeFacts(contract)) return null;
  const living = people.filter((person) => isLiving(person, Number(year)));
  const family = living.map(({ id }, index) => ({
    personId: id,
    relationship: index === 0 ? 'primary' : 'spouse',
    requiredToFile: 'required',
    magi: 0,
  }));
  if (!isSame(taxFamilyMembers, family)) return null;
  const covered = living.filter((person) => coveredMonths(person, Number(year)) > 0);
  if (!Array.isArray(coveredMembers) || coveredMembers.length !== covered.length) return null;
  let premium: number | null = null;
  for (const [index, person] of covered.entries()) {
    const member: unknown = coveredMembers[index];
    if (!isPlainRecord(member) || Object.keys(member).length !== 3) return null;
    if (member['personId'] !== person.id) return null;
    const months = equalMonthlyPremiums(member);
    if (months === null) return null;
    const coveredCount = coveredMonths(person, Number(year));
    for (const [month, amount] of months.entries()) {
      premium ??= amount;
      if (amount !== (month < coveredCount ? premium : 0)) return null;
    }
  }
  return premium !== null && premium > 0 ? premium : null;
}

/** Whether a contract looks as if the recipe wrote it, for this household or any other. */
export function cameFromExampleRecipe(contract: unknown): boolean {
  if (!isPlainRecord(contract) || Object.hasOwn(contract, 'premiumBasis')) return false;
  const { year, taxFamilyMembers, coveredMembers } = contract;
  if (!Number.isInteger(year) || !hasRecipeFacts(contract)) return false;
  if (!Array.isArray(taxFamilyMembers) || !taxFamilyMembers.every(isRecipeFamilyMember))
    return false;
  if (!Array.isArray(coveredMembers) || coveredMembers.length === 0) return false;
  const premiums = coveredMembers.map((member: unknown) =>
    isPlainRecord(member) ? equalMonthlyPremiums(member) : null,
  );
  if (premiums.includes(null)) return false;
  return new Set(premiums.flat().filter((amount) => amount !== 0)).size <= 1;
}

/**
 * Whether the engine of schema version 5 used a contract as written. If not, it left the contract
 * out. Also true for a contract that cannot be read.
 */
export function v5PricedExampleContract(
  contract: JsonRecord,
  household: unknown,
  people: readonly RecipePerson[],
  premium: number,
  planGrowth: number,
): boolean {
  const { year, coveredMembers, fplRegion } = contract;
  if (typeof year !== 'number' || !Array.isArray(coveredMembers)) return true;
  if (fplRegion !== povertyRegion(storedStateForYear(household, year))) return false;
  const expected = premium * planGrowth ** (year - EXAMPLE_RECIPE_FIRST_YEAR);
  for (const member of coveredMembers) {
    const months = isPlainRecord(member) ? member['enrollmentPremiumByMonth'] : undefined;
    if (!Array.isArray(months) || months.length !== 12) return true;
    const person = people.find(({ id }) => id === member['personId']);
    const coveredCount = person && isLiving(person, year) ? coveredMonths(person, year) : 0;
    for (const [month, amount] of months.entries()) {
      if (typeof amount !== 'number') return true;
      if (!isSameDollars(amount, month < coveredCount ? expected : 0)) return false;
    }
  }
  return true;
}

/**
 * The yearly growth of premiums that the contracts follow: the plan's own, or another one that fits
 * more of the contracts. Null if no growth fits enough of them.
 */
function exampleRecipeGrowth(
  shaped: readonly { readonly year: number; readonly amount: number }[],
  premium: number,
  planGrowth: number | null,
): number | null {
  const later = shaped.filter(({ year }) => year > EXAMPLE_RECIPE_FIRST_YEAR);
  const fitCount = (growth: number) =>
    later.filter(({ year, amount }) => fitsRecipeDollars(amount, year, premium, growth)).length;
  let best: { readonly growth: number; readonly fits: number } | null = null;
  if (planGrowth !== null && later.length > 0) {
    const fits = fitCount(planGrowth);
    if (fits >= Math.min(2, later.length)) best = { growth: planGrowth, fits };
  }
  for (const { year, amount } of later) {
    const growth = (amount / premium) ** (1 / (year - EXAMPLE_RECIPE_FIRST_YEAR));
    const fits = fitCount(growth);
    if (fits >= 2 && fits > (best?.fits ?? 0)) best = { growth, fits };
  }
  return best?.growth ?? null;
}

function fitsRecipeDollars(
  amount: number,
  year: number,
  premium: number,
  growth: number | null,
): boolean {
  const years = year - EXAMPLE_RECIPE_FIRST_YEAR;
  if (years < 0) return false;
  if (years === 0) return isSameDollars(amount, premium);
  return growth !== null && isSameDollars(amount, premium * growth ** years);
}

function isSameDollars(a: number, b: number): boolean {
  return Math.abs(a - b) <= EXAMPLE_RECIPE_DOLLAR_TOLERANCE;
}

function hasRecipeFacts(contract: JsonRecord): boolean {
  return Object.entries(EXAMPLE_RECIPE_CONTRACT_FACTS).every(([name, fact]) =>
    isSame(contract[name], fact),
  );
}

function isRecipeFamilyMember(member: unknown): boolean {
  if (!isPlainRecord(member)) return false;
  const { relationship, requiredToFile, magi } = member;
  const isKnown = relationship === 'primary' || relationship === 'spouse';
  return isKnown && requiredToFile === 'required' && magi === 0;
}

/**
 * The twelve monthly premiums of a member. Null if they cannot be read, or differ from the member's
 * benchmark premiums.
 */
function equalMonthlyPremiums(member: JsonRecord): number[] | null {
  const { enrollmentPremiumByMonth: premiums, slcspBenchmarkPremiumByMonth: benchmarks } = member;
  if (!Array.isArray(premiums) || !Array.isArray(benchmarks)) return null;
  if (premiums.length !== 12 || benchmarks.length !== 12) return null;
  const isRecipe = premiums.every(
    (amount, month) => typeof amount === 'number' && amount === benchmarks[month],
  );
  return isRecipe ? premiums : null;
}

function contractYear(contract: unknown): number {
  return isPlainRecord(contract) ? Number(contract['year']) : Number.NaN;
}

function isLiving({ birthYear, planningAge }: RecipePerson, year: number): boolean {
  return year - birthYear <= planningAge;
}

/** The months of a year before Medicare. */
function coveredMonths({ birthYear, birthMonth }: RecipePerson, year: number): number {
  const age = year - birthYear;
  if (age < 65) return 12;
  return age === 65 ? birthMonth - 1 : 0;
}

function storedStateForYear(household: unknown, year: number): unknown {
  const { state, stateMoves } = isPlainRecord(household) ? household : {};
  let latest = { state, fromYear: Number.NEGATIVE_INFINITY };
  for (const move of Array.isArray(stateMoves) ? stateMoves.filter(isPlainRecord) : []) {
    const { fromYear } = move;
    if (typeof fromYear === 'number' && fromYear <= year && fromYear > latest.fromYear) {
      latest = { state: move['state'], fromYear };
    }
  }
  return latest.state;
}

function povertyRegion(state: unknown): string {
  if (state === 'AK') return 'alaska';
  return state === 'HI' ? 'hawaii' : 'contiguous';
}

function isSame(a: unknown, b: unknown): boolean {
  return canonicalStoredJson(a) === canonicalStoredJson(b);
}
