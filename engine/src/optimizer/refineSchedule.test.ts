import { expect, test } from 'vitest';
import type { YearConversion } from '../decisions/candidate.ts';
import { type CandidateEvaluation, createDecisionContext } from '../decisions/evaluateCandidate.ts';
import { maximizeAfterTaxEstate, type ObjectivePolicy } from '../decisions/objectivePolicies.ts';
import { RETIRED_HOUSEHOLDS } from '../projection/testing/retiredHouseholds.ts';
import { taxCalculatorFor } from '../tax/taxCalculator.ts';
import { aggregateConversions } from './conversions.ts';
import { refineConversionSchedule } from './refineSchedule.ts';

const context = createDecisionContext(RETIRED_HOUSEHOLDS.single, {
  startYear: 2026,
  taxCalculator: taxCalculatorFor(RETIRED_HOUSEHOLDS.single),
});
const evaluation = { isAggregateCalculation: true };

const amounts = (...byYear: readonly number[]): YearConversion[] =>
  byYear.map((amount, index) => ({ year: 2026 + index, amount }));

/** Prefers schedules that are near the given one. */
const aimingAt = (...byYear: readonly number[]): ObjectivePolicy => ({
  ...maximizeAfterTaxEstate,
  primaryMetric: ({ candidate }: CandidateEvaluation) => {
    const gaps = aggregateConversions(candidate.conversions ?? []);
    for (const { year, amount } of amounts(...byYear)) {
      gaps.set(year, (gaps.get(year) ?? 0) - amount);
    }
    return -[...gaps.values()].reduce((sum, gap) => sum + Math.abs(gap), 0);
  },
  constraintViolations: () => [],
});

test('amounts move by large steps, then by small ones, also in years without any', () => {
  const policy = aimingAt(31_000, 0, 23_000);
  const found = refineConversionSchedule(context, amounts(20_000, 4_000), { policy, evaluation });
  expect(found.bestConversions).toEqual([
    { year: 2026, amount: 31_000 },
    { year: 2028, amount: 23_000 },
  ]);
  expect(found.improved).toBe(true);
  const last = refineConversionSchedule(context, amounts(20_000, 4_000), {
    policy,
    evaluation,
    lastYear: 2027,
  });
  expect(last.bestConversions).toEqual(amounts(31_000));
});

test('what is not allowed is not taken', () => {
  const policy: ObjectivePolicy = {
    ...aimingAt(31_000),
    constraintViolations: ({ candidate }) =>
      (candidate.conversions ?? []).some(({ amount }) => amount > 25_000) ? ['too much'] : [],
  };
  const { bestConversions } = refineConversionSchedule(context, amounts(20_000), {
    policy,
    evaluation,
  });
  expect(bestConversions).toEqual(amounts(25_000));
});

test('the search ends with its budget, and prices its seed without any', () => {
  const seed = amounts(20_000, 20_000, 20_000, 20_000);
  const options = { policy: aimingAt(20_000, 20_000, 20_000, 20_000), evaluation };
  const five = refineConversionSchedule(context, seed, { ...options, maxSimulations: 5 });
  expect(five).toMatchObject({ improved: false, simulationCount: 5, sweepCount: 1 });
  const none = refineConversionSchedule(context, seed, { ...options, maxSimulations: 0 });
  expect(none).toMatchObject({ improved: false, simulationCount: 1, sweepCount: 0 });
  expect(none.bestEvaluation.candidate.id).toBe('search-seed');
});

test('a schedule leaves more after its refinement', () => {
  const found = refineConversionSchedule(context, amounts(30_000, 30_000, 30_000, 30_000), {
    evaluation,
    maxSimulations: 120,
  });
  const { endingAfterTaxEstate } = found.bestEvaluation.deltas;
  const seed = refineConversionSchedule(context, amounts(30_000, 30_000, 30_000, 30_000), {
    evaluation,
    maxSimulations: 1,
  });
  expect(endingAfterTaxEstate).toBeGreaterThan(
    seed.bestEvaluation.deltas.endingAfterTaxEstate + 10_000,
  );
});
