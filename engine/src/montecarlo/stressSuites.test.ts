/*
 * Runs the historical stress suites on a small household and checks the order of the worst
 * windows, the way a short window is repeated, and the refusal of unusable requests.
 */
import { expect, test } from 'vitest';
import { householdPlan } from '../projection/simulate/testing/projected.ts';
import { replayedPositions, runHistoricalStressSuites } from './stressSuites.ts';

/**
 * Spending of 30,000 a year from 600,000 is heavy enough that the worst window of both suites runs
 * out of money, which the first test relies on.
 */
const plan = householdPlan({
  accounts: [
    {
      id: 'taxable',
      type: 'taxable',
      balance: 600_000,
      costBasis: 600_000,
      annualContribution: 0,
      annualReturnPct: 5,
    },
  ],
  expenses: { baseAnnual: 30_000 },
});

test('the worst stretches of history are told, the very worst first', () => {
  const { windowLengthYears, suites } = runHistoricalStressSuites({
    plan,
    startYear: 2026,
    worstWindowCount: 3,
  });
  expect(windowLengthYears).toBe(30);
  expect(suites.map(({ kind }) => kind)).toEqual(['rolling', 'reversed']);
  for (const { worstByTotalShortfall: worst, worstByEndingAfterTaxEstate: poorest } of suites) {
    const shortfalls = worst.map(({ totalShortfall }) => totalShortfall);
    // Comparing with a sorted copy lets equal shortfalls pass.
    expect(shortfalls).toEqual(shortfalls.toSorted((a, b) => b - a));
    expect(worst[0]).toMatchObject({ success: false });
    expect(poorest[0]?.summary.endingAfterTaxEstate).toBe(0);
  }
  // People who retired into the inflation of the 1970s had the hardest time.
  const [hardest] = suites[0]?.worstByTotalShortfall ?? [];
  expect(hardest?.startHistoricalYear).toBeGreaterThan(1960);
  expect(hardest?.startHistoricalYear).toBeLessThan(1975);
});

test('a long life lives through a short history again', () => {
  // The window covers positions 4 to 6, so the fourth projected year starts over at 4, or at 6
  // when reversed.
  expect(replayedPositions(4, 3, 5, 'rolling')).toEqual([4, 5, 6, 4, 5]);
  expect(replayedPositions(4, 3, 5, 'reversed')).toEqual([6, 5, 4, 6, 5]);
});

// The second message stops before the upper limit, which depends on the length of the series;
// `toThrow` accepts a part of the message.
test.each([
  [{ worstWindowCount: 2.5 }, 'worstWindowCount must be a whole number of at least 1; got 2.5'],
  [{ windowLengthYears: 1_000 }, 'windowLengthYears must be a whole number of years from 1 to'],
])('%j is refused', (request, message) => {
  expect(() => runHistoricalStressSuites({ plan, startYear: 2026, ...request })).toThrow(message);
});
