/*
 * Checks the spending solver against sums that can be done by hand, since the accounts are cash
 * that earns nothing and receives no contributions. `solve` builds a household plan, wraps it in a
 * decision context that starts in 2026 and runs the solver on it. The tests bracket the amount
 * found, go through the cases that have no answer, and look at the notes that come with an answer.
 */
import '../params/testing/lawKnownIn2026.ts';
import { expect, test } from 'vitest';
import { ANN, householdPlan, projected } from '../projection/simulate/testing/projected.ts';
import { taxCalculatorFor } from '../tax/taxCalculator.ts';
import { createDecisionContext } from './evaluateCandidate.ts';
import { type SpendingSolveOptions, solveMaxSustainableSpending } from './spendingSolver.ts';

const cash = (balance: number) => [
  { id: 'cash', type: 'cash', balance, annualContribution: 0, annualReturnPct: 0 },
];

function solve(expenses: object, options: SpendingSolveOptions = {}, balance = 1_000_000) {
  const plan = householdPlan({ accounts: cash(balance), expenses });
  const simulateOptions = { startYear: 2026, taxCalculator: taxCalculatorFor(plan) };
  return solveMaxSustainableSpending(createDecisionContext(plan, simulateOptions), options);
}

// The spending that a million allows in each of thirty years, after Medicare premiums of 2,434.80 a
// year.
const LASTING = 1_000_000 / 30 - 2_434.8;

test('a million lasts for thirty years of what it holds', () => {
  const { maxBaseAnnual, converged, ...solved } = solve({ baseAnnual: 20_000 });
  expect(converged).toBe(true);
  expect(maxBaseAnnual).toBeLessThanOrEqual(LASTING);
  // The answer may lie up to 500 below the limit, the default resolution, and lose less than 100
  // more by rounding. Here the search ends at 30,625 and answers 30,600, against a limit of about
  // 30,898.
  expect(maxBaseAnnual).toBeGreaterThan(LASTING - 600);
  expect(solved).toMatchObject({
    maxBaseAnnualRounding: 'down-to-hundred',
    sustainsCurrentBase: true,
    limitingConstraint: 'depletion',
    spendingSlackDollars: (maxBaseAnnual ?? 0) - 20_000,
    diagnostics: [],
  });
  // Projects the answer once more outside the solver, so that the test does not rest on the
  // solver's own verdict.
  const answered = { accounts: cash(1_000_000), expenses: { baseAnnual: maxBaseAnnual } };
  expect(projected(answered).depletionYear).toBeNull();
});

test('heirs who are to get something leave less to spend', () => {
  const { maxBaseAnnual } = solve({ baseAnnual: 60_000 }, { estateFloorTodayDollars: 300_000 });
  // With 300,000 to be left over, only 700,000 can be spent, which allows about 20,898 a year
  // after premiums.
  expect(maxBaseAnnual).toBeLessThanOrEqual(700_000 / 30 - 2_434.8);
  expect(maxBaseAnnual).toBeGreaterThan(700_000 / 30 - 3_100);
});

test.each([
  [
    'nothing can be spent',
    { baseAnnual: 10_000 },
    0,
    {},
    'Even zero base spending depletes the portfolio before the plan ends.',
  ],
  [
    'what is required cannot be paid',
    { baseAnnual: 90_000, requiredAnnual: 80_000 },
    1_000_000,
    {},
    'Even the required spending floor ($80,000/yr) depletes the portfolio before the plan ends.',
  ],
  [
    'the budget is spent',
    { baseAnnual: 90_000 },
    1_000_000,
    { maxSimulations: 1 },
    'Simulation budget exhausted before any feasible spending level was found.',
  ],
  [
    'the portfolio decides',
    { baseAnnual: 0, spendingPolicy: { mode: 'abw' } },
    1_000_000,
    {},
    expect.stringMatching(/^This plan uses amortized spending/),
  ],
])('there is no answer where %s', (_, expenses, balance, options, diagnostic) => {
  const { maxBaseAnnual, diagnostics } = solve(expenses, options, balance);
  expect(maxBaseAnnual).toBeNull();
  expect(diagnostics).toEqual([diagnostic]);
});

test('an answer that lasts only because guardrails cut it says so', () => {
  const spendingPolicy = { mode: 'withdrawalRateGuardrails' };
  const { maxBaseAnnual, diagnostics } = solve({
    baseAnnual: 30_000,
    requiredAnnual: 20_000,
    spendingPolicy,
  });
  expect(maxBaseAnnual).toBeGreaterThan(LASTING);
  expect(diagnostics).toEqual([expect.stringMatching(/guardrails begin to cut it in 20\d\d\.$/)]);
  // Without `requiredAnnual` all of the spending counts as required, so there is no cut to tell
  // of.
  expect(solve({ baseAnnual: 30_000, spendingPolicy }).diagnostics).toEqual([]);
});

test('there is no answer for people whose planning ages are past', () => {
  const people = [{ ...ANN, longevity: { planningAge: 65, source: 'manual' } }];
  const plan = householdPlan({ household: { people }, accounts: cash(1_000_000) });
  const context = createDecisionContext(plan, {
    startYear: 2026,
    taxCalculator: taxCalculatorFor(plan),
  });
  const { maxBaseAnnual, diagnostics } = solveMaxSustainableSpending(context);
  expect(maxBaseAnnual).toBeNull();
  expect(diagnostics).toEqual(['There is no year to project: all planning ages are past.']);
});

test('an answer that is not rounded says why', () => {
  // This is 30,868. It passes, but the hundred below it, 30,800, is less than what is required.
  // The budget of one projection ends the search before a higher amount is tried.
  const requiredAnnual = Math.floor(LASTING) - 30;
  const solved = solve({ baseAnnual: requiredAnnual, requiredAnnual }, { maxSimulations: 1 });
  expect(solved.maxBaseAnnual).toBe(requiredAnnual);
  expect(solved.maxBaseAnnualRounding).toBe('none');
  // The note about stopping before convergence comes first, so the one about rounding is the last.
  expect(solved.diagnostics.at(-1)).toMatch(/^The answer is the exact amount that passed/);
});
