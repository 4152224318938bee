import { expect, test } from 'vitest';
import { spiaPayoutRate } from '../income/spiaPayout.ts';
import { ANN, householdPlan } from '../projection/simulate/testing/projected.ts';
import { taxCalculatorFor } from '../tax/taxCalculator.ts';
import { buildAnnuitizationSweep } from './annuitizationSweep.ts';
import { buildRetirementAgeSuccessFrontier, buildSpendingSuccessFrontier } from './frontiers.ts';

const taxable = {
  id: 'taxable',
  type: 'taxable',
  balance: 500_000,
  costBasis: 500_000,
  annualContribution: 0,
  annualReturnPct: null,
};
const allocation = {
  mode: 'static',
  weights: { usStocks: 60, intlStocks: 0, bonds: 40, cash: 0 },
};
const cash = { id: 'cash', type: 'cash', balance: 100_000, annualContribution: 0 };
const run = {
  startYear: 2026,
  model: { type: 'lognormal', inflationMeanPct: 0, returnVolPct: 12 },
  seed: 3,
  pathCount: 12,
} as const;

test('who spends less, works longer or has an income for life is surer of their money', () => {
  const plan = householdPlan({
    household: { people: [{ ...ANN, dob: '1966-05-10', retirementAge: 62 }] },
    accounts: [cash, { ...taxable, allocation }],
    incomes: [
      {
        id: 'wages',
        type: 'wages',
        personId: 'ann',
        annualGross: 90_000,
        realGrowthPct: 0,
        endAge: null,
      },
    ],
    expenses: { baseAnnual: 50_000 },
  });
  const options = { ...run, taxCalculator: taxCalculatorFor(plan) };
  const spending = buildSpendingSuccessFrontier(plan, options);
  const retirement = buildRetirementAgeSuccessFrontier(plan, options);
  const annuitization = buildAnnuitizationSweep(plan, options);
  const rates = spending.map(({ successRate }) => successRate);
  expect(rates).toEqual(rates.toSorted((a, b) => b - a));
  expect(new Set(rates).size).toBeGreaterThan(1);
  expect(spending[0]).toMatchObject({ id: 'spending-85', label: '85% spending', x: 42_500 });
  expect(retirement.map(({ id, x }) => [id, x])).toEqual([
    ['retirement-minus-2', 60],
    ['retirement-minus-1', 61],
    ['retirement-plus-0', 62],
    ['retirement-plus-1', 63],
    ['retirement-plus-2', 64],
  ]);
  expect(retirement[4]?.medianEndingAfterTaxEstate).toBeGreaterThan(
    retirement[0]?.medianEndingAfterTaxEstate ?? 0,
  );
  expect(annuitization).toMatchObject({ startAge: 65, attributionAvailable: true });
  const [none, tenth] = annuitization.points;
  expect(none).toMatchObject({ premium: 0, metrics: { successRate: spending[3]?.successRate } });
  expect(tenth).toMatchObject({ premium: 60_000, annualIncome: 60_000 * spiaPayoutRate(65) });
  // The premium of 60,000 is 12 % of the account, which has 40 % in bonds.
  expect(tenth?.glidepathControl).toBeDefined();
});

test('a sweep says what kept it from its grid', () => {
  const sweep = (accounts: object[], allocationPcts: number[]) => {
    const plan = householdPlan({ accounts });
    const options = { ...run, pathCount: 1, taxCalculator: taxCalculatorFor(plan) };
    const { points, notes } = buildAnnuitizationSweep(plan, options, { allocationPcts });
    return { asked: points.map((point) => point.allocationPct), notes: notes.join(' ') };
  };
  expect(sweep([], [10])).toMatchObject({ asked: [], notes: expect.stringContaining('needs') });
  const many = sweep([{ ...taxable, allocation }], [60, 50, 40, 30, 20, 10, 0.5]);
  expect(many.asked).toEqual([0, 10, 20, 30, 40]);
  expect(many.notes).toContain('truncated to 5 points');
  const small = sweep([cash, { ...taxable, type: 'cash' }], [90]);
  expect(small.notes).toMatch(/Glidepath attribution was skipped.*capped by the funding account/);
});

test('a sweep buys on the life of somebody who is alive', () => {
  const past = { ...ANN, id: 'ben', name: 'Ben', dob: '1940-03-01' };
  const people = [{ ...past, longevity: { planningAge: 84, source: 'manual' } }, ANN];
  const plan = householdPlan({
    household: { people, filingStatus: 'marriedFilingJointly' },
    accounts: [{ ...cash, balance: 500_000 }],
  });
  const options = { ...run, pathCount: 1, taxCalculator: taxCalculatorFor(plan) };
  const { startAge, notes, points } = buildAnnuitizationSweep(plan, options);
  expect(startAge).toBe(66);
  expect(notes[0]).toBe("Each annuity in the sweep pays on Ann's life from age 66.");
  expect(points[5]?.metrics.medianEndingAfterTaxEstate).toBeGreaterThan(400_000);
});
