/*
 * Runs solver schedules through post-processing with real projections of retired households and
 * checks what is left of them. The cases cover requests that are met, capped, dropped or pruned,
 * and then the two gates that decide whether a schedule may enter a tournament. The helpers build
 * a schedule from bare conversions and price it against the baseline of the same plan.
 */
import { expect, test } from 'vitest';
import { withOptimizedConversions, type YearConversion } from '../decisions/candidate.ts';
import type { Plan } from '../model/planSchema.ts';
import { simulatePlan } from '../projection/simulate/simulatePlan.ts';
import { RETIRED_HOUSEHOLDS } from '../projection/testing/retiredHouseholds.ts';
import { evaluateExactLedgerSchedule } from './ledgerValidation.ts';
import {
  calculatedPostProcessedSchedule,
  policyRankablePostProcessedSchedule,
  postProcessExactLedgerSchedule,
  priceExecutedSchedule,
} from './postProcessing.ts';
import { contextOf } from './testing/withheldSchedule.ts';
import type { OptimizerSchedule, PostProcessedSchedule } from './types/schedule.ts';

/**
 * Post-processing prices the conversions itself, so the estate, tax and time given here are
 * arbitrary, and no test checks them. The total has to be the real sum.
 */
const solved = (conversions: readonly YearConversion[]): OptimizerSchedule => ({
  status: 'optimal',
  endingAfterTax: 1,
  lifetimeTax: 1,
  schedule: [],
  conversions,
  conversionTotal: conversions.reduce((sum, { amount }) => sum + amount, 0),
  solveMs: 1,
});

/**
 * The baseline and the schedule are projected with the same options, so the deltas come from the
 * conversions alone.
 */
function postProcessed(
  plan: Plan,
  conversions: readonly YearConversion[],
  options = {},
): PostProcessedSchedule {
  const { baselineResult, simulateOptions } = contextOf(plan);
  const schedule = solved(conversions);
  return postProcessExactLedgerSchedule(plan, schedule, baselineResult, simulateOptions, options);
}

test('a schedule that is carried out stays as it is, and is told to name nobody', () => {
  const conversions = [
    { year: 2026, amount: 40_000 },
    { year: 2027, amount: 40_000 },
  ];
  const cleaned = postProcessed(RETIRED_HOUSEHOLDS.single, conversions);
  // One pass is enough, because the first projection already converts what was asked. The state is
  // `identityIncomplete` and not `beneficial`, which is why no schedule is recommended.
  expect(cleaned).toMatchObject({
    cleanedSchedule: { conversions, conversionTotal: 80_000 },
    cleanedValidation: { recommendationState: 'identityIncomplete', executedConversionRatio: 1 },
    adjustments: [],
    stabilized: true,
    iterationCount: 1,
    pruneIterationCount: 0,
    recommendationSchedule: 'none',
  });
  // The gate accepts `identityIncomplete` where the figures are good, and returns the same object,
  // not a copy.
  expect(calculatedPostProcessedSchedule(cleaned)).toBe(cleaned);
});

test('what an IRA does not hold is not asked of it', () => {
  const { cleanedSchedule, cleanedResult, adjustments, ...cleaned } = postProcessed(
    RETIRED_HOUSEHOLDS.single,
    [
      { year: 2026, amount: 700_000 },
      { year: 2027, amount: 500_000 },
      { year: 2028, amount: 50_000 },
    ],
  );
  const left = cleanedResult.years[1]?.rothConversion ?? 0;
  // With nothing left, 2027 would be dropped like 2028 instead of capped, and the two reasons
  // would not both be tested.
  expect(left).toBeGreaterThan(50_000);
  expect(adjustments).toEqual([
    { year: 2027, requested: 500_000, executed: left, cleaned: left, reason: 'ledger-capped' },
    { year: 2028, requested: 50_000, executed: 0, cleaned: 0, reason: 'dropped-zero' },
  ]);
  expect(cleanedSchedule.conversions).toEqual([
    { year: 2026, amount: 700_000 },
    { year: 2027, amount: left },
  ]);
  // The first pass lowers 2027 and drops 2028. The second finds that the projection now carries
  // out what is asked.
  expect(cleaned).toMatchObject({ stabilized: true, iterationCount: 2 });
});

test('a spouse without a Roth IRA does not shrink the schedule', () => {
  const accounts = RETIRED_HOUSEHOLDS.couple.accounts.filter(({ id }) => id !== 'cleo-roth');
  const plan = { ...RETIRED_HOUSEHOLDS.couple, accounts };
  const conversions = [
    { year: 2026, amount: 160_000 },
    { year: 2027, amount: 3_000_000 },
  ];
  // With no pruning allowed, 2027 stays in the schedule even if it lowers the estate.
  const cleaned = postProcessed(plan, conversions, { maxPruneIterations: 0 });
  expect(cleaned).toMatchObject({ stabilized: true, iterationCount: 2 });
  // Cleo owns 5 of 16 parts of the money in IRAs.
  expect(cleaned.cleanedResult.years[0]?.rothConversion).toBe(110_000);
  // Cleo's 50,000 cannot be converted, so the 110,000 is measured against the 110,000 that can be,
  // and the request stays whole. Measured against 160,000, it would fall to 110,000, then to
  // 75,625, and shrink further with each pass.
  expect(cleaned.cleanedSchedule.conversions[0]).toEqual({ year: 2026, amount: 160_000 });
  expect(cleaned.cleanedValidation).toMatchObject({ executedWithoutMaterialShortfall: true });
  // Ben's IRA is empty after the second year.
  expect(cleaned.cleanedResult.years[1]?.balances['ben-ira']).toBeLessThan(1);

  const { simulateOptions } = contextOf(plan);
  // Here the request is worked out backwards from the conversion: 110,000 is 11 of 16 parts, so
  // 160,000 has to be asked for.
  const { executed } = priceExecutedSchedule(plan, conversions.slice(0, 1), simulateOptions);
  expect(executed).toEqual([{ year: 2026, amount: 160_000 }]);
});

test('late years that cost more than they bring are left out', () => {
  const good = [2026, 2027, 2028, 2029].map((year) => ({ year, amount: 50_000 }));
  const late = [2040, 2041].map((year) => ({ year, amount: 250_000 }));
  const cleaned = postProcessed(RETIRED_HOUSEHOLDS.single, [...good, ...late]);
  expect(cleaned.rawValidation.recommendationState).toBe('rejected');
  expect(cleaned.cleanedSchedule.conversions).toEqual(good);
  expect(cleaned.cleanedValidation.afterTaxEstateDelta).toBeGreaterThan(50_000);
  // Six conversions allow shorter schedules of 5, 4, 3, 2 and 1 years. The search does not stop at
  // the best one, which has 4, so the count is 5.
  expect(cleaned.pruneIterationCount).toBe(5);
  expect(cleaned.adjustments.map(({ year, reason }) => [year, reason])).toEqual([
    [2040, 'estate-pruned'],
    [2041, 'estate-pruned'],
  ]);
});

test('a schedule that never settles, or hardly converts, is not entered', () => {
  // Agreement is judged on the projection made before the request is lowered, so a capped schedule
  // needs a second pass to settle.
  const capped = postProcessed(RETIRED_HOUSEHOLDS.single, [{ year: 2026, amount: 2_000_000 }], {
    maxIterations: 1,
  });
  const tiny = postProcessed(RETIRED_HOUSEHOLDS.single, [{ year: 2026, amount: 900 }]);
  expect([capped.stabilized, tiny.stabilized]).toEqual([false, true]);
  for (const schedule of [capped, tiny, null]) {
    expect(calculatedPostProcessedSchedule(schedule)).toBeNull();
    expect(policyRankablePostProcessedSchedule(schedule)).toBeNull();
  }
  // This one is carried out but lowers the estate. With a single conversion there is no shorter
  // schedule to try, so pruning cannot rescue it. Another objective may still rank it.
  const harmful = postProcessed(RETIRED_HOUSEHOLDS.single, [{ year: 2026, amount: 700_000 }]);
  expect(calculatedPostProcessedSchedule(harmful)).toBeNull();
  expect(policyRankablePostProcessedSchedule(harmful)).toBe(harmful);
});

test('a year without a tax makes every figure a guess', () => {
  const { baselineResult, simulateOptions } = contextOf(RETIRED_HOUSEHOLDS.single);
  const conversions = [{ year: 2026, amount: 40_000 }];
  const plan = withOptimizedConversions(RETIRED_HOUSEHOLDS.single, conversions);
  const result = simulatePlan(plan, simulateOptions);
  const taxComputation = { amount: 0, status: 'incomplete', issues: [] } as const;
  // The years are copied and the tax of 2030 is replaced. The conversion in 2026 is untouched, so
  // the gap alone makes the schedule `unexecutable`.
  const years = result.years.map((year) =>
    year.year === 2030 ? { ...year, taxComputation } : year,
  );
  const validation = evaluateExactLedgerSchedule(
    RETIRED_HOUSEHOLDS.single,
    conversions,
    baselineResult,
    {
      ...result,
      years,
    },
  );
  expect(validation).toMatchObject({
    incompleteComputationYears: [2030],
    recommendationState: 'unexecutable',
  });
});
