/*
 * Tests the survival model from the bottom up: yearly mortality, the curves multiplied from it,
 * the ages and expectancies read off those curves, and finally random deaths. The sampler reads
 * the table by itself instead of going through a curve, so its tests replay recorded draws against
 * the curve to keep the two in step. They also count the draws, because one more or less would
 * shift every later number of the generator.
 */
import { expect, test } from 'vitest';
import { createRng, type Rng } from '../foundation/rng.ts';
import {
  annualMortality,
  jointLastSurvivorExpectancy,
  jointSurvivalPercentileAge,
  MAX_AGE,
  type Sex,
  sampleDeathAge,
  survivalCurve,
  survivalPercentileAge,
} from './survival.ts';

// Ages are floored, so 65.9 reads the entry of 65. Below 0 nobody dies, and from `MAX_AGE` on
// everybody does.
test.each<[number, 'female' | 'male', number]>([
  [65.9, 'female', 0.010188],
  [-1, 'male', 0],
  [MAX_AGE - 1, 'male', 0.88248],
  [MAX_AGE, 'female', 1],
])('at %d, of %s, a share of %d dies within the year', (age, sex, mortality) => {
  expect(annualMortality(age, sex)).toBe(mortality);
});

test('a curve multiplies the years that are lived', () => {
  const { survivalTo, deathProbabilityInYear } = survivalCurve(65, 'male');
  // Asking for 20 years first fills the curve's list, from which 10 and 1 are then read. At 0
  // years or fewer the person is alive for certain.
  expect([20, 10, 1, 0, -1].map(survivalTo)).toEqual([
    expect.closeTo(0.44925, 5),
    expect.closeTo(0.79406, 5),
    1 - 0.016455,
    1,
    1,
  ]);
  // 55 years on, the person would be 120, and the mortality of 1 at 119 has brought the product to
  // exactly 0.
  expect(survivalTo(MAX_AGE + 1 - 65)).toBe(0);
  expect(survivalTo(10_000)).toBe(0);
  // To die in the second year, a person has to survive the year of 65 and then die at 66.
  expect(deathProbabilityInYear(1)).toBeCloseTo((1 - 0.016455) * 0.017574, 12);
});

test.each<[Sex, number]>([
  ['male', 1],
  ['female', 1.7],
  ['average', 0.6],
])('whoever starts a curve (%s, hazard %d) dies in one of its years', (sex, hazard) => {
  const curve = survivalCurve(60, sex, hazard);
  let deaths = 0;
  // Starting at -1 shows that a year before the curve adds nothing; the years past the table add
  // nothing either, so the sum still comes to 1.
  for (let t = -1; t <= MAX_AGE; t += 1) {
    const inYear = curve.deathProbabilityInYear(t);
    deaths += inYear;
    expect(curve.deathProbabilityGivenAlive(t) * curve.survivalTo(t)).toBeCloseTo(inYear, 12);
  }
  expect(deaths).toBeCloseTo(1, 12);
});

test('the average curve mixes lives, so that its old people are mostly women', () => {
  const [male, female, average] = (['male', 'female', 'average'] as const).map((sex) =>
    survivalCurve(65, sex),
  );
  const at95 = (curve: typeof male) => curve?.deathProbabilityGivenAlive(30) ?? 0;
  expect(average?.survivalTo(30)).toBe(
    ((male?.survivalTo(30) ?? 0) + (female?.survivalTo(30) ?? 0)) / 2,
  );
  // The mixture weights each sex by its survivors. More women than men are left at 95, which pulls
  // the mortality below the plain mean of the two.
  expect(at95(average)).toBeLessThan((at95(male) + at95(female)) / 2 - 0.005);
});

// 64.5 is floored to 64, and at 100% the first year already falls short. 150% is capped at 100%. A
// person of 125 is past the table, so the search never advances and returns the age itself.
test.each<[number, Sex, number, number]>([
  [65, 'male', 25, 89],
  [65, 'female', 25, 92],
  [65, 'average', 25, 91],
  [65, 'male', 50, 83],
  [65, 'female', 10, 96],
  [64.5, 'male', 100, 64],
  [65, 'male', 150, 65],
  [125, 'male', 10, 125],
])('from %d, a person (%s) lives with a chance of %d%% to %d', (age, sex, pct, reached) => {
  expect(survivalPercentileAge(age, sex, pct)).toBe(reached);
});

test('a chance of nothing counts as one in a thousand', () => {
  expect(survivalPercentileAge(65, 'male', 0)).toBe(survivalPercentileAge(65, 'male', 0.1));
});

test.each([
  [25, 95],
  [10, 99],
])('one of a couple is alive with a chance of %d%% when he is %d', (pct, reached) => {
  const primary = { age: 65, sex: 'male' } as const;
  const partner = { age: 63, sex: 'female' } as const;
  expect(jointSurvivalPercentileAge(primary, partner, pct)).toBe(reached);
});

test('a couple is followed until the younger one is past the table', () => {
  const partner = { age: 20, sex: 'female' } as const;
  const alone = survivalPercentileAge(20, 'female', 25);
  // The result is an age of the primary, 118, who is 98 years older than the partner. When she
  // reaches `alone`, he would be 98 + `alone`.
  expect(jointSurvivalPercentileAge({ age: 118, sex: 'male' }, partner, 25)).toBe(98 + alone);
});

test('two lives together last longer than either, and no longer than both in turn', () => {
  const together = jointLastSurvivorExpectancy(65, 'male', 65, 'female');
  expect(together).toBeCloseTo(24.5, 0);
  // Someone of 200 is past the table and dies within the first year, so only the other person's
  // 18.12 years remain.
  expect(jointLastSurvivorExpectancy(65, 'male', 200, 'male')).toBeCloseTo(18.12, 1);
});

/** A generator that gives these numbers, and fails when it is asked for another. */
function scripted(...numbers: number[]): Rng {
  const next = () => {
    const drawn = numbers.shift();
    if (drawn === undefined) throw new Error('one draw too many');
    return drawn;
  };
  return { next, nextNormal: next, nextInt: next };
}

test.each<[string, number[], number, Sex, number]>([
  ['in the first year', [0], 64.7, 'male', 64],
  ['in the year whose mortality exceeds the draw', [0.5, 0.5, 0.01], 64, 'male', 66],
  ['at the end of the table', [0.999], MAX_AGE - 1, 'average', MAX_AGE],
  ['past the table, without a draw', [], MAX_AGE, 'female', MAX_AGE],
])('a death is drawn %s', (_, draws, age, sex, deathAge) => {
  // The extra 0.123 is a marker: if it is the next number afterwards, the sampler took exactly the
  // draws listed.
  const rng = scripted(...draws, 0.123);
  expect(sampleDeathAge(rng, age, sex)).toBe(deathAge);
  expect(rng.next()).toBe(0.123);
});

test.each<Sex>(['male', 'female', 'average'])('drawn deaths (%s) follow the curve', (sex) => {
  const rng = createRng(7);
  const curve = survivalCurve(65, sex);
  for (let path = 0; path < 200; path += 1) {
    const draws: number[] = [];
    // `push` returns the new length, so the index less 1 is the number just stored, which is
    // passed on unchanged.
    const recording = { ...rng, next: () => draws[draws.push(rng.next()) - 1] ?? 0 };
    const years = sampleDeathAge(recording, 65, sex) - 65;
    const fatal = draws.findIndex((draw, t) => draw < curve.deathProbabilityGivenAlive(t));
    expect(years).toBe(fatal);
    // A death in the first year takes one draw, and each year survived before it adds another.
    expect(draws.length).toBe(years + 1);
  }
});

test.each([
  [
    () => annualMortality(70, 'average'),
    "annualMortality takes 'male' or 'female'; got average. 'average' is the mixture of the two survival curves, read through survivalCurve",
  ],
  [
    () => survivalCurve(64.5, 'male'),
    'A survival curve starts at a whole age of at least 0; got 64.5',
  ],
  [
    () => survivalCurve(65, 'male', 0),
    "A survival curve's hazard power must be a positive finite number; got 0",
  ],
  [
    () => sampleDeathAge(createRng(1), Number.NaN, 'male'),
    'A death age is drawn from a finite age; got NaN',
  ],
  [
    () => jointLastSurvivorExpectancy(65, 'male', Number.POSITIVE_INFINITY, 'male'),
    'A joint life expectancy is read at finite ages; got Infinity',
  ],
])('%o is refused', (read, message) => {
  // Each case holds a function, so that the error is thrown inside `expect` and not while the
  // table of cases is built.
  expect(read).toThrow(new RangeError(message));
});
