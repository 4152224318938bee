/*
 * Runs whole relocation comparisons on small households and checks the rows against tax worked out
 * by hand. Most tests build a plan with `annIn`, whose pension is the same every year, and pass it
 * with some candidates through `compare`, which returns the baseline first and then the candidates
 * in their order. The other tests check the recorded state tax against the projected total, and
 * the random markets with their success rates.
 */
import '../../params/testing/lawKnownIn2026.ts';
import { expect, test } from 'vitest';
import { projectPlan } from '../../projection/projectPlan.ts';
import { householdPlan } from '../../projection/simulate/testing/projected.ts';
import { RETIRED_HOUSEHOLDS } from '../../projection/testing/retiredHouseholds.ts';
import { createFederalTaxCalculator } from '../../tax/taxCalculator.ts';
import { compareRelocationCandidates } from './compareCandidates.ts';
import { stateTaxLines } from './recordedStateTax.ts';
import type { RelocationCandidate } from './scenarioPatch.ts';

/** Ann, who lives on a pension of 48,000 for thirty years. */
const annIn = (state: string, assumptions: object = {}) =>
  householdPlan({
    household: { state },
    accounts: [
      {
        id: 'pension',
        type: 'pension',
        startAge: 60,
        monthlyAmount: 4_000,
        colaPct: 0,
        survivorPct: 0,
      },
      { id: 'cash', type: 'cash', balance: 500_000, annualContribution: 0 },
    ],
    expenses: { baseAnnual: 40_000 },
    assumptions,
  });

const compare = (plan: ReturnType<typeof annIn>, ...candidates: RelocationCandidate[]) =>
  compareRelocationCandidates(plan, candidates, { startYear: 2026 }).rows;

// The projection covers 2026 to 2055. Pennsylvania's saving is 30 × 48,000 × 3.07 % = 44,208, and
// Alabama's is 30 × 6,000 × 5 % = 9,000.
test('what a state taxes and what it leaves alone, over thirty years', () => {
  const [home, pennsylvania, alabama] = compare(annIn('TX'), { state: 'pa' }, { state: 'AL' });
  expect(home).toMatchObject({ id: 'baseline', label: 'Stay in TX', lifetimeStateLocalTax: 0 });
  // Pennsylvania exempts the whole pension from its tax of 3.07 %.
  expect(pennsylvania).toMatchObject({
    id: 'candidate-0',
    label: 'PA',
    destinationState: 'PA',
    modeled: true,
    lifetimeStateLocalTax: 0,
    drivers: {
      facts: { stateName: 'Pennsylvania', retirementRuleShared: true, topRatePct: 3.07 },
      retirementExclusionSavings: expect.closeTo(30 * 48_000 * 0.0307, 2),
      publicPensionExclusionSavings: 0,
    },
  });
  // Alabama exempts 6,000 a year from its tax of 5 %.
  expect(alabama?.drivers?.retirementExclusionSavings).toBeCloseTo(30 * 6_000 * 0.05, 2);
  // Texas takes nothing, so the whole difference from the baseline has to be Alabama's own tax.
  expect(alabama?.lifetimeTaxesAndPenaltiesDeltaVsBaseline).toBeCloseTo(
    alabama?.lifetimeStateLocalTax ?? Number.NaN,
    2,
  );
});

// `stateTaxLines` calculates the state tax a second time from the recorded input. This test ties
// that figure to the projection: with the federal tax on the same input, it must give the recorded
// amount.
test('state lines and the federal tax make up what each year owes', () => {
  const couple = RETIRED_HOUSEHOLDS.couple;
  const plan = { ...couple, household: { ...couple.household, state: 'MN' } };
  const { result } = projectPlan(plan, { startYear: 2026 });
  const federal = createFederalTaxCalculator();
  const lines = stateTaxLines(plan, result);
  // Without a year of noticeable state tax, the sums below would also agree if the state part were
  // lost.
  expect(lines.some(({ tax }) => tax > 1_000)).toBe(true);
  result.years.forEach(({ taxComputation }, index) => {
    const line = lines[index];
    // A missing line leaves `owed` undefined, which fails the expectation instead of skipping the
    // year.
    const owed = line && line.tax + federal.compute(line.input);
    expect(owed).toBeCloseTo(taxComputation?.amount ?? Number.NaN, 6);
  });
});

test('a move is priced from its year on, and warns where the plan never reaches it', () => {
  // The move in January keeps 2030 free of Alabama tax. With the default month of July, part of
  // that year would still belong to Alabama.
  const [, moved, unreached, resident] = compare(
    annIn('AL'),
    { state: 'FL', moveYear: 2030, moveMonth: 1 },
    { state: 'FL', moveYear: 2070 },
    { state: 'FL', moveYear: 2020 },
  );
  expect(moved?.label).toBe('FL (move 2030)');
  expect(moved?.stateTaxByYear.filter(({ tax }) => tax > 0).map(({ year }) => year)).toEqual([
    2026, 2027, 2028, 2029,
  ]);
  // The plan ends in 2055, so a move in 2070 leaves the household in Alabama with unchanged taxes.
  expect(unreached).toMatchObject({
    destinationState: 'AL',
    lifetimeTaxesAndPenaltiesDeltaVsBaseline: 0,
  });
  expect(unreached?.warnings[0]).toMatch(
    /move to FL in 2070 falls after the plan horizon \(2055\)/,
  );
  // A move before the start year counts as living in Florida from the start, so no year is taxed
  // by Alabama.
  expect(resident?.lifetimeStateLocalTax).toBe(0);
});

test('until the next move, the household lives where it has moved before', () => {
  const plan = annIn('AL');
  // This move lies before 2026, so the candidate's patch must keep it. If it were dropped, Alabama
  // would tax 2026 to 2029.
  plan.household.stateMoves = [{ fromYear: 2024, fromMonth: 7, state: 'TX' }];
  const [, moved] = compare(plan, { state: 'FL', moveYear: 2030 });
  expect(moved?.lifetimeStateLocalTax).toBe(0);
});

test("a flat rate stands for the plan's home alone", () => {
  // The flat 4 % and the local 1 % take 5 % of 48,000, or 2,400 a year. A candidate resets both,
  // even for the same state, and is taxed by Alabama's rules.
  const plan = annIn('AL', { stateEffectiveTaxPct: 4, localIncomeTaxPct: 1 });
  const [home, same] = compare(plan, { state: 'AL' });
  expect(home).toMatchObject({ modeled: false, drivers: { facts: null } });
  expect(home?.lifetimeStateLocalTax).toBeCloseTo(30 * 48_000 * 0.05, 2);
  expect(same?.modeled).toBe(true);
  expect(same?.lifetimeStateLocalTax).toBe(compare(annIn('AL'))[0]?.lifetimeStateLocalTax);
});

test('a candidate that does not fit is told, and takes no part in the markets', () => {
  const wrong = { state: 'fl', moveYear: 2030, moveMonth: 13 };
  // Seven candidates, of which only the first five are compared: Alaska and South Dakota get no
  // row.
  const states = [wrong, ...['TX', 'FL', 'WA', 'NV', 'AK', 'SD'].map((state) => ({ state }))];
  const monteCarlo = {
    model: { type: 'lognormal', inflationMeanPct: 2.5 },
    pathCount: 3,
    seed: 5,
  } as const;
  const comparison = compareRelocationCandidates(annIn('AL'), states, {
    startYear: 2026,
    monteCarlo,
  });
  expect(comparison.monteCarlo).toEqual({ pathCount: 3, seed: 5 });
  // One of the three markets leaves Ann just too little to pay Alabama as well.
  const rates = comparison.rows.map(({ successRate }) => successRate);
  // The second entry is null because the refused candidate is never simulated.
  expect(rates).toEqual([1 / 3, null, 2 / 3, 2 / 3, 2 / 3, 2 / 3]);
  expect(comparison.rows[1]).toMatchObject({
    error: expect.stringMatching(/^Candidate is invalid: /),
    destinationState: 'FL',
    endYear: 2026,
    drivers: null,
  });
});
