import type { Rng } from '../foundation/rng.ts';
import type { Person } from '../model/household.ts';
import { SSA_PERIOD_LIFE_TABLE } from './ssaPeriodLifeTable.ts';

/** The last age of the life table. A person of this age dies within the year. */
export const MAX_AGE = 119;

/** The curve of a person whose sex is not stated (`average`) is the mean of both sexes' curves. */
export type Sex = Person['sex'];

/** How likely a person is to live on, counted in whole years after `fromAge`. */
export interface SurvivalCurve {
  readonly fromAge: number;
  readonly sex: Sex;
  /**
   * The exponent of each year's probability of survival: above 1 for shorter lives, below 1 for
   * longer ones.
   */
  readonly hazard: number;
  /** The probability of being alive `t` years later. */
  survivalTo(t: number): number;
  /** The probability of dying in the year that begins `t` years later. */
  deathProbabilityInYear(t: number): number;
  /**
   * The probability of dying in the year that begins `t` years later, for a person who is alive
   * then.
   */
  deathProbabilityGivenAlive(t: number): number;
}

export function survivalCurve(fromAge: number, sex: Sex, hazard = 1): SurvivalCurve {
  if (!Number.isInteger(fromAge) || fromAge < 0) {
    throw new RangeError(`A survival curve starts at a whole age of at least 0; got ${fromAge}`);
  }
  if (!Number.isFinite(hazard) || hazard <= 0) {
    throw new RangeError(
      `A survival curve's hazard power must be a positive finite number; got ${hazard}`,
    );
  }
  return runningSurvival(fromAge, sex, hazard);
}

function runningSurvival(fromAge: number, sex: Sex, hazard: number): SurvivalCurve {
  return sex === 'average' ? averageCurve(fromAge, hazard) : curveOfSex(fromAge, sex, hazard);
}

function curveOfSex(fromAge: number, sex: 'female' | 'male', hazard: number): SurvivalCurve {
  const survivals = [1];
  const survivalTo = (t: number) => {
    const years = Math.min(Math.max(t, 0), YEARS_KEPT);
    for (let known = survivals.length; known <= years; known += 1) {
      survivals.push(
        (survivals[known - 1] ?? 0) * annualSurvival(fromAge + known - 1, sex, hazard),
      );
    }
    return survivals[years] ?? 0;
  };
  const deathProbabilityGivenAlive = (t: number) => {
    if (t < 0) return 0;
    return hazard === 1
      ? annualMortality(fromAge + t, sex)
      : 1 - annualSurvival(fromAge + t, sex, hazard);
  };
  return {
    fromAge,
    sex,
    hazard,
    survivalTo,
    deathProbabilityInYear: (t) =>
      t < 0 ? 0 : survivalTo(t) * (1 - annualSurvival(fromAge + t, sex, hazard)),
    deathProbabilityGivenAlive,
  };
}

/** After so many years nobody is alive, whatever their age was at the start. */
const YEARS_KEPT = MAX_AGE + 2;

function averageCurve(fromAge: number, hazard: number): SurvivalCurve {
  const male = curveOfSex(fromAge, 'male', hazard);
  const female = curveOfSex(fromAge, 'female', hazard);
  const survivalTo = (t: number) => (male.survivalTo(t) + female.survivalTo(t)) / 2;
  return {
    fromAge,
    sex: 'average',
    hazard,
    survivalTo,
    deathProbabilityInYear: (t) => (t < 0 ? 0 : survivalTo(t) - survivalTo(t + 1)),
    deathProbabilityGivenAlive(t) {
      if (t < 0) return 0;
      const alive = survivalTo(t);
      return alive <= 0 ? 1 : 1 - survivalTo(t + 1) / alive;
    },
  };
}

function annualSurvival(age: number, sex: 'female' | 'male', hazard: number): number {
  const mortality = annualMortality(age, sex);
  return mortality >= 1 ? 0 : (1 - mortality) ** hazard;
}

/**
 * The probability of dying within the year of an age, as the table gives it for each sex. At
 * `MAX_AGE` it is 1.
 */
export function annualMortality(age: number, sex: Sex): number {
  if (sex !== 'male' && sex !== 'female') {
    throw new RangeError(
      `annualMortality takes 'male' or 'female'; got ${sex}. 'average' is the mixture of the two survival curves, read through survivalCurve`,
    );
  }
  const wholeAge = Math.floor(age);
  if (wholeAge < 0) return 0;
  return wholeAge >= MAX_AGE ? 1 : (SSA_PERIOD_LIFE_TABLE[sex].q[wholeAge] ?? 1);
}

/** The highest age that a person still reaches with a chance of at least `pct` percent. */
export function survivalPercentileAge(
  currentAge: number,
  sex: Sex,
  pct: number,
  hazard = 1,
): number {
  const fromAge = wholeAgeOf(currentAge);
  const { survivalTo } = runningSurvival(fromAge, sex, hazard);
  const threshold = thresholdOf(pct);
  let age = fromAge;
  while (age <= MAX_AGE && survivalTo(age + 1 - fromAge) >= threshold) age += 1;
  return age;
}

export interface SurvivingPerson {
  readonly age: number;
  readonly sex: Sex;
  readonly hazard?: number;
}

/**
 * The highest age of `primary` at which one of two people is still alive with a chance of at least
 * `pct` percent, even if it is the partner. The two lives are taken as independent.
 */
export function jointSurvivalPercentileAge(
  primary: SurvivingPerson,
  partner: SurvivingPerson,
  pct: number,
): number {
  const first = curveFromToday(primary);
  const second = curveFromToday(partner);
  const threshold = thresholdOf(pct);
  const lastYear = MAX_AGE + 1 - Math.min(first.fromAge, second.fromAge);
  let years = 0;
  while (years < lastYear && eitherAlive(first, second, years + 1) >= threshold) years += 1;
  return first.fromAge + years;
}

function curveFromToday({ age, sex, hazard = 1 }: SurvivingPerson): SurvivalCurve {
  return runningSurvival(wholeAgeOf(age), sex, hazard);
}

/** `pct` as a fraction, but at least 0.001, because every age would meet a threshold of 0. */
function thresholdOf(pct: number): number {
  return Math.min(Math.max(pct, 0.1), 100) / 100;
}

function eitherAlive(first: SurvivalCurve, second: SurvivalCurve, t: number): number {
  return 1 - (1 - first.survivalTo(t)) * (1 - second.survivalTo(t));
}

/** The expected number of years until both of two people have died. */
export function jointLastSurvivorExpectancy(
  ageA: number,
  sexA: Sex,
  ageB: number,
  sexB: Sex,
): number {
  for (const age of [ageA, ageB]) {
    if (!Number.isFinite(age)) {
      throw new RangeError(`A joint life expectancy is read at finite ages; got ${age}`);
    }
  }
  const first = runningSurvival(wholeAgeOf(ageA), sexA, 1);
  const second = runningSurvival(wholeAgeOf(ageB), sexB, 1);
  return expectedYears((t) => eitherAlive(first, second, t));
}

/** The expected number of years until death, which counts as falling in the middle of its year. */
export function expectedYears(aliveAfter: (t: number) => number): number {
  let years = 0.5;
  for (let t = 1; t <= MAX_AGE + 1; t += 1) years += aliveAfter(t);
  return years;
}

/**
 * Draws the age at which a person dies, with one random number for each year up to death, but none
 * for the year of `MAX_AGE`. One more or less would change everything that is drawn afterwards.
 */
export function sampleDeathAge(rng: Rng, currentAge: number, sex: Sex): number {
  if (!Number.isFinite(currentAge)) {
    throw new RangeError(`A death age is drawn from a finite age; got ${currentAge}`);
  }
  const fromAge = wholeAgeOf(currentAge);
  return sex === 'average' ? averageDeathAge(rng, fromAge) : deathAgeOfSex(rng, fromAge, sex);
}

function deathAgeOfSex(rng: Rng, fromAge: number, sex: 'female' | 'male'): number {
  const { q } = SSA_PERIOD_LIFE_TABLE[sex];
  for (let age = fromAge; age < MAX_AGE; age += 1) {
    if (rng.next() < (q[age] ?? 1)) return age;
  }
  return MAX_AGE;
}

function averageDeathAge(rng: Rng, fromAge: number): number {
  const { male, female } = SSA_PERIOD_LIFE_TABLE;
  let menAlive = 1;
  let womenAlive = 1;
  for (let age = fromAge; age < MAX_AGE; age += 1) {
    const alive = menAlive + womenAlive;
    menAlive *= 1 - (male.q[age] ?? 1);
    womenAlive *= 1 - (female.q[age] ?? 1);
    if (rng.next() < 1 - (menAlive + womenAlive) / alive) return age;
  }
  return MAX_AGE;
}

function wholeAgeOf(age: number): number {
  return Math.floor(Math.max(age, 0));
}
