/*
 * Follows two candidates through ranking before and after Monte Carlo metrics are attached. One
 * fills a bracket with conversions, and the other changes nothing, which makes it a control: on
 * shared markets it must match the plan exactly. The last step feeds in an infinite figure to see
 * the comparison refused.
 */
import { expect, test } from 'vitest';
import { NonFiniteComparisonError } from '../compare/figures.ts';
import { evaluateCandidate } from '../decisions/evaluateCandidate.ts';
import { makeMaximizeDownsideResilience } from '../decisions/objectivePolicies.ts';
import { rankEvaluations } from '../decisions/ranking.ts';
import { buildLognormalModelConfigForPlan } from '../markets/lognormalMarketOfPlan.ts';
import { RETIRED_HOUSEHOLDS } from '../projection/testing/retiredHouseholds.ts';
import { attachStochasticMetrics, stochasticDeltas } from './stochasticMetrics.ts';
import { contextOf, fillOf } from './testing/withheldSchedule.ts';

test('candidates meet the same markets as the plan, and only then can be ranked by them', () => {
  const context = contextOf(RETIRED_HOUSEHOLDS.single);
  const fill = fillOf(context, 'bracket-12-until-2030');
  // The empty patch leaves the plan as it is, so all deltas of `idle` must be 0. It needs an id of
  // its own, because results are matched by id.
  const evaluations = [fill, { ...fill, id: 'idle', planPatch: {} }].map((candidate) =>
    evaluateCandidate(context, candidate, { isAggregateCalculation: true }),
  );
  // A function, because the metrics are written into these same evaluations: the second call ranks
  // them anew and finds the violations gone.
  const violations = () =>
    rankEvaluations(evaluations, context, makeMaximizeDownsideResilience(0)).ranked.flatMap(
      ({ constraintViolations }) => constraintViolations,
    );
  const unavailable = 'stochastic metrics unavailable for robust ranking';
  expect(violations()).toEqual([unavailable, unavailable]);
  attachStochasticMetrics(context, evaluations, {
    ...context.simulateOptions,
    model: buildLognormalModelConfigForPlan(RETIRED_HOUSEHOLDS.single, 12),
    seed: 7,
    pathCount: 20,
  });
  const [converting, idle] = evaluations.map(({ stochastic }) => stochastic);
  expect(violations()).toEqual([]);
  expect(converting?.deltas.medianEndingAfterTaxEstate).toBeGreaterThan(10_000);
  expect(idle?.candidate).toEqual(converting?.baseline);
  expect(idle?.deltas).toEqual({
    successRate: 0,
    requiredFloorSuccessRate: 0,
    targetLifestyleSuccessRate: 0,
    p10EndingAfterTaxEstate: 0,
    medianEndingAfterTaxEstate: 0,
    expectedShortfallDollars: 0,
    averageTargetShortfallDollars: 0,
  });

  if (!converting) throw new Error('the fill has no metrics');
  const { baseline } = converting;
  // One infinite figure is enough, even though all others equal the baseline.
  const infinite = { ...baseline, medianEndingAfterTaxEstate: Number.POSITIVE_INFINITY };
  expect(() => stochasticDeltas(baseline, infinite)).toThrow(NonFiniteComparisonError);
});
