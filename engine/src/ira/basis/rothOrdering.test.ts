/*
 * Checks the order in which a Roth pool is used up, and what that order costs in tax and penalty.
 * One small pool serves throughout: 1,000 of contributions, a fully taxed conversion and a partly
 * taxed one. Amounts just past a boundary show which layer the last dollars came from.
 */
import { expect, test } from 'vitest';
import {
  applyConversionPrincipalDebt,
  assumedSeedConsequentialSpill,
  type RothBasisState,
  splitRothWithdrawal,
} from './rothOrdering.ts';

const layer = (year: number, amount: number, taxableAmount: number) => ({
  year,
  amount,
  taxableAmount,
});
const pool: RothBasisState = {
  contributionBasis: 1_000,
  conversionLayers: [layer(2025, 100, 100), layer(2027, 100, 40)],
  fiveYearPeriodStartYear: 2026,
};

// Pub. 590-B, "Ordering Rules for Distributions": of a conversion, the taxable portion first.
test.each([
  ['contributions at any age', 1_000, 2030, 45, [1_000, 0, 0], 0, 0],
  ['a conversion of five years ago', 1_100, 2030, 59, [1_000, 100, 0], 0, 0],
  ['the taxed part of a younger one, before 60', 1_200, 2030, 59, [1_000, 200, 0], 4, 0],
  ['half of it', 1_150, 2030, 59, [1_000, 150, 0], 4, 0],
  ['the same at 60', 1_200, 2030, 60, [1_000, 200, 0], 0, 0],
  ['earnings before 60', 1_250, 2033, 55, [1_000, 200, 50], 5, 50],
  ['earnings at 60 of a pool of four years', 1_250, 2030, 60, [1_000, 200, 50], 0, 50],
  ['earnings at 60 of a pool of five years', 1_250, 2031, 60, [1_000, 200, 50], 0, 0],
  ['nothing, when the amount is negative', -5, 2030, 55, [0, 0, 0], 0, 0],
])(
  'a withdrawal of %s',
  (_, amount, year, age, [contributions, conversions, earnings], penalty, taxableOrdinary) => {
    // Taking 150 of the conversions uses up the 100 of 2025 and 50 of 2027. Of those 50, the 40
    // that were taxed come first, so the penalty is 4 whether 50 or 100 is taken.
    expect(splitRothWithdrawal(pool, amount, year, age)).toMatchObject({
      contributions,
      conversions,
      earnings,
      penalty,
      taxableOrdinary,
    });
  },
);

test('a withdrawal leaves the rest of the pool, and the given state as it was', () => {
  const before = structuredClone(pool);
  // The 50 left in the younger layer has no taxed part any more, and the emptied layer is gone
  // from the list.
  expect(splitRothWithdrawal(pool, 1_150, 2030, 62).next).toStrictEqual({
    contributionBasis: 0,
    conversionLayers: [layer(2027, 50, 0)],
    fiveYearPeriodStartYear: 2026,
  });
  expect(pool).toStrictEqual(before);
});

test('a period that is not tracked or not begun holds nothing back, and stays so', () => {
  // Removes the member itself, as an absent one and a null one are different states.
  const { fiveYearPeriodStartYear: _, ...untracked } = pool;
  for (const state of [untracked, { ...pool, fiveYearPeriodStartYear: null }]) {
    const { taxableOrdinary, next } = splitRothWithdrawal(state, 5_000, 2030, 60);
    expect(taxableOrdinary).toBe(0);
    // The strict comparison shows that an absent member is still absent in `next`.
    expect(next).toStrictEqual({ ...state, contributionBasis: 0, conversionLayers: [] });
  }
});

test('a debt of principal is paid from the oldest conversion', () => {
  // The debt takes the 100 of 2025 and 25 of 2027. Those 25 are taxed money, which leaves 40 - 25
  // = 15.
  expect(applyConversionPrincipalDebt(pool.conversionLayers, 125)).toEqual([layer(2027, 75, 15)]);
  expect(applyConversionPrincipalDebt(pool.conversionLayers, 0)).toEqual(pool.conversionLayers);
});

// In 2030, the five years of the older conversion are over, but not those of the younger one.
test.each([
  ['into a seasoned conversion', 80, 55, 0, [0, 80, 0, 0]],
  ['into an unseasoned one', 150, 55, 0, [40, 150, 40, 0]],
  ['into earnings', 230, 55, 0, [70, 200, 40, 30]],
  ['past what earlier years used up', 80, 55, 100, [40, 80, 40, 0]],
  ['without any tax at 60', 230, 60, 0, [0, 200, 0, 0]],
  ['nowhere', -1, 55, 0, [0, 0, 0, 0]],
])('assumed contributions that were none spill %s', (_, seed, age, earlier, spill) => {
  const [consequentialSpill, conversionPrincipalConsumed, unseasonedTaxableSpill, earningsSpill] =
    spill;
  // The 230 takes both conversions and 30 of earnings. Only the 40 taxed in 2027 is unseasoned, so
  // the spill is 40 + 30 = 70. With 100 used up earlier, the older layer is gone and 80 comes out
  // of the younger one.
  expect(assumedSeedConsequentialSpill(pool, seed, 2030, age, earlier)).toEqual({
    consequentialSpill,
    conversionPrincipalConsumed,
    unseasonedTaxableSpill,
    earningsSpill,
  });
});
