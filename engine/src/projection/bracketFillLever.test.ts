/*
 * Checks the lever in two ways: the range checks on its settings, and its effect on the
 * conversions of a projected plan.
 */
import { expect, test } from 'vitest';
import { checkAdditionalBracketFill } from './bracketFillLever.ts';
import { projected } from './simulate/testing/projected.ts';

// Each case changes a valid lever. NaN fails both comparisons with the bracket limits, and the
// empty change shows that the base itself passes.
test.each([
  [{ bracketPct: 100 }, 'got 100'],
  [{ bracketPct: Number.NaN }, 'got NaN'],
  [{ startYear: 2030.5 }, 'got 2030.5 to 2035'],
  [{ endYear: 2029 }, 'got 2030 to 2029'],
  [{}, null],
])('a lever with %j is refused: %s', (changes, message) => {
  const check = () =>
    checkAdditionalBracketFill({ bracketPct: 22, startYear: 2030, endYear: 2035, ...changes });
  // A valid lever passes simply by not throwing.
  if (message === null) check();
  else expect(check).toThrow(message);
});

test('the lever raises conversions where it fills more than the plan does, and says so', () => {
  const { additionalBracketFill, years } = projected(
    {
      accounts: [
        { id: 'ira', type: 'traditional', kind: 'ira', balance: 90_000, annualContribution: 0 },
        { id: 'roth', type: 'roth', kind: 'ira', balance: 0, annualContribution: 0 },
        { id: 'cash', type: 'cash', balance: 300_000, annualContribution: 0 },
      ],
      strategies: {
        rothConversion: { mode: 'manual', conversions: [{ year: 2027, amount: 80_000 }] },
      },
    },
    { additionalBracketFill: { bracketPct: 12, startYear: 2026, endYear: 2027 } },
  );
  // The plan converts nothing in 2026, so the fill is selected. Its own 80,000 in 2027 is kept,
  // since the lever never lowers a conversion.
  expect(additionalBracketFill).toMatchObject([
    { year: 2026, selected: 'fill', ownTargetPlanDollars: 0 },
    { year: 2027, selected: 'own', ownTargetPlanDollars: 80_000 },
  ]);
  // One decimal place means that the income must be within 0.05 of 50,400.
  expect(years[0]?.advisoryFederalTax.detail.taxableIncome).toBeCloseTo(50_400, 1);
});
