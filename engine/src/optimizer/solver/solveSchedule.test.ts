/*
 * Checks the optimizer from its input to the finished schedule. Small models of one or a few years
 * state only what differs from a simple law with round brackets, and their results are compared
 * with figures worked out by hand. One test puts a fixed answer in place of the solver to check
 * how its statuses are told. The last test builds the input from a full plan, writes the
 * conversions back into that plan, and compares two projections.
 */
import '../../params/testing/lawKnownIn2026.ts';
import { expect, test } from 'vitest';
import { withOptimizedConversions } from '../../decisions/candidate.ts';
import type { Plan } from '../../model/planSchema.ts';
import { packForYear } from '../../params/packForYear.ts';
import { projectPlan } from '../../projection/projectPlan.ts';
import { RETIRED_HOUSEHOLDS } from '../../projection/testing/retiredHouseholds.ts';
import { taxCalculatorFor } from '../../tax/taxCalculator.ts';
import { simpleInput, simpleYear } from '../testing/simpleModel.ts';
import type { OptimizerInput, OptimizerYear, SolvedModel } from '../types/input.ts';
import { buildOptimizerInput } from './optimizerInput.ts';
import { optimizeSchedule } from './solveSchedule.ts';

const oneYear = (members: Partial<OptimizerYear>, input: Partial<OptimizerInput> = {}) =>
  optimizeSchedule(simpleInput([simpleYear(members)], input));

test('converts while the tax is below that of the heirs', async () => {
  const solved = await oneYear({});
  // Converting stops where the 30 % bracket begins, because the heirs pay 25 %: the deduction of
  // 10,000 and 50,000 of brackets make 60,000. The 40,000 left are worth 30,000 to the heirs, and
  // 20,000 + 60,000 - 9,000 = 71,000 comes on top.
  expect(solved).toMatchObject({
    status: 'optimal',
    // The tax is 1,000 in the first bracket and 8,000 in the second. Each converted dollar adds a
    // millionth of a dollar to the objective.
    endingAfterTax: 101_000.06,
    lifetimeTax: 9_000,
    schedule: [{ taxableOrdinary: 50_000, endTrad: 40_000, endOther: 71_000, irmaaTier: 0 }],
    conversions: [{ year: 2026, amount: 60_000 }],
    conversionTotal: 60_000,
  });
});

// Unbounded, 60,000 would be converted. A state rate of 6 % on top of 20 % exceeds the heirs' 25
// %, so only the deduction and the first bracket are filled. The state bracket does the same from
// 30,000 of taxable income, which is 40,000 before the deduction. If only 90 % is taxed, 60,000 /
// 0.9 fits.
test.each<[string, Partial<OptimizerYear>, Partial<OptimizerInput>, number]>([
  ['a limit', {}, { options: { maxConversionPerYear: 5_000 } }, 5_000],
  ['the income that keeps a marketplace credit', { acaMagiMax: 31_000 }, {}, 31_000],
  ['income that is there already', { ordinaryIncomeBase: 15_000 }, {}, 45_000],
  ['a state that takes the advantage of the second bracket', { stateRate: 0.06 }, {}, 20_000],
  [
    'a state bracket',
    {
      stateBrackets: [
        { width: 30_000, rate: 0 },
        { width: null, rate: 0.06 },
      ],
    },
    {},
    40_000,
  ],
  ['after-tax money in the IRA', { rothConversionTaxableFraction: 0.9 }, {}, 66_666.67],
])('%s bounds the conversion', async (_, year, input, conversion) => {
  const { conversionTotal } = await oneYear(year, input);
  expect(conversionTotal).toBe(conversion);
});

/**
 * With heirs who pay nothing, taxed conversions do not pay off and cannot blur the income that a
 * test sets up.
 */
const noHeirTax = { liquidationRate: 0 };

test('benefits are taxed as on the worksheet of Form 1040', async () => {
  // Half of the benefits and the 25,000 withdrawn are a provisional income of 37,000. So 4,500 of
  // the benefits are taxed, and 85 % of what exceeds 34,000.
  const { schedule } = await oneYear(
    {
      rmdDivisor: 4,
      ssTaxability: { ssBenefits: 24_000, taxableSsBase: 0, provisionalIncomeAddbacks: 0 },
    },
    noHeirTax,
  );
  expect(schedule[0]?.taxableOrdinary).toBeCloseTo(25_000 + 7_050 - 10_000, 2);
});

test('the senior deduction shrinks with income', async () => {
  // The deduction of 6,000 is reduced by 6 % of the income above 75,000.
  const all = await oneYear({ peopleAged65Plus: 1, rmdDivisor: 1 }, noHeirTax);
  // A divisor of 1 forces out all 100,000, which is 25,000 above the limit. That costs 1,500 of
  // the 6,000.
  expect(all.schedule[0]?.taxableOrdinary).toBeCloseTo(100_000 - 10_000 - 4_500, 2);
});

/**
 * The simple law has no Medicare tiers, so these years take the pack of 2026 as it is.
 */
const withMedicare = (members: Partial<OptimizerYear>) =>
  simpleYear({ pack: packForYear(2026).pack, ...members });

test('a Medicare tier is paid two years after its income', async () => {
  const forced = withMedicare({ ordinaryIncomeBase: 150_000, exogenousCash: 60_000 });
  const quiet = withMedicare({ exogenousCash: 10_000 });
  const { status, schedule } = await optimizeSchedule(
    simpleInput([forced, quiet, quiet, quiet], noHeirTax),
  );
  expect(status).toBe('optimal');
  expect(schedule.map(({ irmaaTier }) => irmaaTier)).toEqual([0, 0, 2, 0]);
});

test('a year with a large gain has a schedule all the same', async () => {
  const sale = withMedicare({ capitalGainsBase: 3_000_000, magiTaxExemptInterest: 50_000 });
  const later = withMedicare({ exogenousCash: 20_000 });
  const { status } = await optimizeSchedule(simpleInput([sale, later, later]));
  expect(status).toBe('optimal');
});

test('there is no schedule for a plan that runs out of money', async () => {
  // Only 120,000 is at hand, so no choice of withdrawals can meet the need.
  const solved = await oneYear({ spendingNeed: 200_000 });
  expect(solved).toMatchObject({ status: 'infeasible', endingAfterTax: null, conversions: [] });
});

test('a node limit that the solver cannot take is refused', async () => {
  // One is too small, one is not whole, and one is just beyond a signed 32-bit integer. The
  // function is async, so its error arrives as a rejection.
  for (const maxNodes of [0, 1.5, 2 ** 31]) {
    await expect(oneYear({}, { options: { maxNodes } })).rejects.toThrow(RangeError);
  }
});

test.each<[string, string, string]>([
  ['Optimal', 'Feasible', 'optimal'],
  ['Optimal', 'None', 'infeasible'],
  ['Solution limit reached', 'None', 'node-limit'],
  ['Time limit reached', 'Feasible', 'timeout'],
  ['Primal infeasible or unbounded', 'None', 'infeasible'],
  ['Interrupted by user', 'Feasible', 'feasible'],
])('%s, with a solution that is %s, is told as %s', async (modelStatus, primalStatus, status) => {
  const hasSolution = primalStatus === 'Feasible';
  // A conversion of exactly 0.5 is still too small to be listed, so `conversions` stays empty even
  // where there is a schedule. The columns that are missing here are read as 0.
  const answer: SolvedModel = {
    modelStatus,
    primalStatus,
    objective: hasSolution ? 7 : null,
    columns: new Map([['conv0', 0.5]]),
  };
  const solved = await oneYear({}, { options: { solve: () => answer } });
  expect(solved).toMatchObject({ status, endingAfterTax: answer.objective, conversions: [] });
  expect(solved.schedule).toHaveLength(hasSolution ? 1 : 0);
});

test.each<[string, Plan, number]>([
  ['one person', RETIRED_HOUSEHOLDS.single, 30_000],
  ['a couple', RETIRED_HOUSEHOLDS.couple, 300_000],
])('the first schedule for %s leaves more, on the whole projection', async (_, plan, gain) => {
  // The model and both projections share the start year and the tax calculator, so the estates
  // differ by the conversions alone.
  const options = { startYear: 2026, taxCalculator: taxCalculatorFor(plan) };
  const { conversions } = await optimizeSchedule(buildOptimizerInput(plan, options));
  const estate = (of: Plan) => projectPlan(of, options).summary.endingAfterTaxEstate;
  expect(estate(withOptimizedConversions(plan, conversions)) - estate(plan)).toBeGreaterThan(gain);
});
