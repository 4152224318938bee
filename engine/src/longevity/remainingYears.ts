import { SSA_PERIOD_LIFE_TABLE } from './ssaPeriodLifeTable.ts';
import { expectedYears, type Sex, survivalCurve } from './survival.ts';

/**
 * The years of life that the table still expects at an age, which may lie between two birthdays.
 */
export function baselineRemainingYears(age: number, sex: Sex): number {
  const { male, female } = SSA_PERIOD_LIFE_TABLE;
  if (sex === 'male') return interpolated(male.e, age);
  if (sex === 'female') return interpolated(female.e, age);
  return (interpolated(male.e, age) + interpolated(female.e, age)) / 2;
}

function interpolated(expectancies: readonly number[], age: number): number {
  const withinTable = Math.min(Math.max(age, 0), expectancies.length - 1 - 1e-9);
  const below = Math.floor(withinTable);
  const fraction = withinTable - below;
  return (expectancies[below] ?? 0) * (1 - fraction) + (expectancies[below + 1] ?? 0) * fraction;
}

const LOWEST_HAZARD = 0.2;
const HIGHEST_HAZARD = 8;

/**
 * The hazard under which a person's remaining years are `multiplier` times those that the table
 * expects. It stays between `LOWEST_HAZARD` and `HIGHEST_HAZARD`.
 */
export function hazardForExpectancyMultiplier(age: number, sex: Sex, multiplier: number): number {
  if (!Number.isFinite(age)) {
    throw new RangeError(`A hazard power is solved at a finite age; got ${age}`);
  }
  if (multiplier === 1) return 1;
  const target = Math.max(0.1, multiplier) * expectancyUnderHazard(age, sex, 1);
  if (expectancyUnderHazard(age, sex, LOWEST_HAZARD) <= target) return LOWEST_HAZARD;
  if (expectancyUnderHazard(age, sex, HIGHEST_HAZARD) >= target) return HIGHEST_HAZARD;
  let low = LOWEST_HAZARD;
  let high = HIGHEST_HAZARD;
  for (let step = 0; step < 40; step += 1) {
    const middle = (low + high) / 2;
    if (expectancyUnderHazard(age, sex, middle) > target) low = middle;
    else high = middle;
  }
  return (low + high) / 2;
}

/**
 * The expected remaining years, counted from the last birthday, because the curves that use the
 * hazard start there, too.
 */
function expectancyUnderHazard(age: number, sex: Sex, hazard: number): number {
  return expectedYears(survivalCurve(Math.floor(Math.max(age, 0)), sex, hazard).survivalTo);
}
