import { MAX_AGE, type SurvivalCurve, survivalCurve } from '#engine/longevity/survival.ts';
import type { Person } from '#engine/model/household.ts';
import { dobYear } from '#engine/model/household.ts';
import type { BenefitPath, PathYearFactors } from './benefitPath.ts';
import {
  type BenefitAssumptions,
  householdPathYear,
  NO_CREDITS,
  type PathHousehold,
  type PathPerson,
} from './benefitPathYear.ts';
import { type HouseholdPaths, priceHouseholdPaths } from './householdPaths.ts';
import type { WagesInYear } from './planWages.ts';

/** Someone whose chance of being alive weighs the household's benefits. */
export interface WeightedPerson {
  readonly id: string;
  readonly curve: SurvivalCurve;
}

type Mortal = Readonly<Pick<Person, 'id' | 'name' | 'dob' | 'sex'>>;

export function weightedPerson({ id, dob, sex }: Mortal, startYear: number): WeightedPerson {
  return { id, curve: survivalCurve(startYear - dobYear(dob), sex) };
}

/** The last year in which anybody can be alive. */
export function lastYearFor(startYear: number, people: readonly WeightedPerson[]): number {
  return startYear + Math.max(0, ...people.map(({ curve }) => MAX_AGE - curve.fromAge));
}

/**
 * What benefits are worth in dollars of the first year, each weighted by the chance that somebody
 * is there to receive it. The two lives of a couple are taken as independent. In the year of a
 * death, both people are still paid.
 */
export function presentValueOfPaths(
  paths: HouseholdPaths,
  weighted: readonly WeightedPerson[],
  discountRate: number,
): number {
  checkRate(discountRate);
  const { household, factors, lastYear, alive, survivors } = paths;
  const { startYear } = household;
  const discount = (year: number) => (1 + discountRate) ** (startYear - year);
  let value = 0;
  for (let year = startYear; year <= lastYear; year += 1) {
    const amount = paidIn(alive, year, factors);
    if (amount === 0) continue;
    let bothAlive = 1;
    for (const { curve } of weighted) bothAlive *= curve.survivalTo(year - startYear);
    value += bothAlive * amount * discount(year);
  }
  weighted.forEach((survivor, place) => {
    const deceased = weighted[1 - place];
    const afterDeath = survivors?.[place];
    if (!deceased || !afterDeath) return;
    value += survivorValue(paths, afterDeath, survivor, deceased, discount);
  });
  return value;
}

/** What the household is paid in `year`, in dollars of the plan's first year. */
function paidIn(
  { fromYear, explicit, steady }: BenefitPath,
  year: number,
  { realScale }: PathYearFactors,
): number {
  const known = explicit[year - fromYear];
  let paid = 0;
  for (const amount of (known ?? steady).values()) paid += amount;
  return known ? paid : paid * realScale(year);
}

function survivorValue(
  { household: { startYear }, factors, lastYear }: HouseholdPaths,
  afterDeath: readonly BenefitPath[],
  { id, curve }: WeightedPerson,
  { curve: ofDeceased }: WeightedPerson,
  discount: (year: number) => number,
): number {
  const weightIn = (year: number) => curve.survivalTo(year - startYear) * discount(year);
  /** For each year, what a steady benefit of one dollar a year is worth from then on. */
  const steadyDollarFrom: number[] = [];
  let tail = 0;
  for (let year = lastYear; year >= startYear; year -= 1) {
    tail += weightIn(year) * factors.realScale(year);
    steadyDollarFrom[year - startYear] = tail;
  }
  let value = 0;
  afterDeath.forEach(({ fromYear, explicit, steady }, deathOffset) => {
    const chance = ofDeceased.deathProbabilityInYear(deathOffset);
    if (chance <= 0) return;
    const steadyFrom = fromYear + explicit.length;
    let worth = (steady.get(id) ?? 0) * (steadyDollarFrom[steadyFrom - startYear] ?? 0);
    explicit.forEach((amounts, offset) => {
      worth += weightIn(fromYear + offset) * (amounts.get(id) ?? 0);
    });
    value += chance * worth;
  });
  return value;
}

export function checkRate(discountRate: number): void {
  if (!(discountRate > -1 && discountRate < Number.POSITIVE_INFINITY)) {
    throw new RangeError(`A discount rate must be a finite number above -1; got ${discountRate}`);
  }
}

/** A claimant, and the other person of the household if there is one. */
interface ClaimantHousehold {
  readonly claimant: PathPerson & { readonly person: Mortal };
  readonly spouse: Mortal | null;
}

/** The present value of the benefits that one person can still expect, without the spouse's. */
export function expectedPvSingle(
  { claimant, spouse }: ClaimantHousehold,
  {
    startYear,
    discountRate,
    assumptions,
    wages,
  }: {
    readonly startYear: number;
    readonly discountRate: number;
    readonly assumptions: BenefitAssumptions;
    readonly wages: WagesInYear;
  },
): number {
  const { id } = claimant.person;
  if (dobYear(claimant.person.dob) > startYear) {
    throw new RangeError(
      `An expected value needs a person born by ${startYear}; got a birth year of ${dobYear(claimant.person.dob)}`,
    );
  }
  const weighted = [claimant.person, ...(spouse ? [spouse] : [])].map((person) =>
    weightedPerson(person, startYear),
  );
  const household: PathHousehold = {
    people: peopleOf(claimant, spouse),
    startYear,
    assumptions,
    // The spouse's work withholds nothing of this benefit.
    wages: (personId, year) => (personId === id ? wages(personId, year) : 0),
  };
  const paths = priceHouseholdPaths(household, lastYearFor(startYear, weighted));
  return presentValueOfPaths(paths, weighted, discountRate);
}

const peopleOf = (claimant: PathPerson, spouse: Mortal | null): PathPerson[] => [
  claimant,
  ...(spouse ? [{ person: spouse, stream: null, piaMonthly: 0 }] : []),
];

/**
 * A claimant's benefit in a year, without the earnings test and as if nobody had died. In dollars
 * of the same year as `piaMonthly`.
 */
export function singleBenefitInYear({ claimant, spouse }: ClaimantHousehold, year: number): number {
  const household: PathHousehold = {
    people: peopleOf(claimant, spouse),
    startYear: year,
    assumptions: { inflationPct: 0, ssCola: { mode: 'matchInflation' }, ssHaircut: null },
    wages: () => 0,
  };
  const { paidByPerson } = householdPathYear(household, {
    year,
    deaths: new Map(),
    credits: NO_CREDITS,
    withWages: false,
    cola: 1,
    haircut: 1,
  });
  return paidByPerson.get(claimant.person.id) ?? 0;
}
