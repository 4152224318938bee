/*
 * Checks the wording about a pair of Monte Carlo runs, from the short label to the full note.
 * `runs` is derived from `plans` in the same way as the runs that `riskRunView` compares against,
 * so unchanged runs count as headline runs and the tests alter single fields to bring out the
 * other texts.
 */
import { expect, test } from 'vitest';
import { samplePlan } from '#engine/model/testing/samplePlan.ts';
import {
  marketModelLabel,
  meetingMonteCarloRuns,
  riskBasisNote,
  riskPathCell,
  riskRunView,
  successRateLabel,
} from './riskTexts.ts';

const plan = samplePlan();
const plans = {
  baseline: { plan, startYear: 2026 },
  proposal: { plan, startYear: 2026 },
};
const runs = meetingMonteCarloRuns(plans);

test('the rates of both plans are those that the planner shows', () => {
  const view = riskRunView(runs, plans);
  expect(successRateLabel(view)).toBe('Success rate');
  // Both sides give the same text, so it appears once and names no side.
  expect(riskPathCell(view)).toBe('1,000 (the app’s headline run)');
  expect(riskBasisNote(view)).toBe(
    'Each plan runs the app’s headline Monte Carlo for that plan (1,000 market paths on the app’s seed, under the plan’s own market model, from the year the app starts that plan), so each success rate is the one the app shows for it. The two plans’ market models match, so both run on the same market paths. This is planning analysis, not a forecast.',
  );
});

test('what is unusual in a run is said beside its rate', () => {
  // With 200 paths instead of 1,000 neither run is a headline run. As the counts are equal, one
  // qualifier covers both.
  const short = { ...runs.baseline, pathCount: 200 };
  const both = riskRunView({ baseline: short, proposal: short }, plans);
  expect(successRateLabel(both)).toBe('Success rate (not the app’s rate: 200 paths a plan)');

  const model = { ...short.model, inflationMeanPct: 9 };
  // Only the baseline differs, in path count, model and start year. Each difference adds its own
  // qualifier, while the proposal keeps its headline status.
  const other = riskRunView(
    { baseline: { ...short, model, startYear: 2025 }, proposal: runs.proposal },
    plans,
  );
  expect(successRateLabel(other)).toBe(
    'Success rate (baseline: 200 paths, not the app’s rate; each plan on its own market assumptions; each plan from its own start year)',
  );
  expect(riskPathCell(other)).toBe(
    'Baseline 200 (not the app’s headline run) · proposal 1,000 (the app’s headline run)',
  );
  expect(riskBasisNote(other)).toBe(
    'The baseline’s run (200 market paths) is not the app’s headline run for that plan, so its rate can differ from the one the app shows. The proposal’s rate is the app’s headline rate for that plan. The two plans’ market models differ (inflation or asset-class volatilities), so they do not run on the same market paths: each rate is on its own plan’s markets. The two plans start in different years: the baseline’s run in 2025, the proposal’s in 2026. This is planning analysis, not a forecast.',
  );
});

test('a market model is named with all that shapes it', () => {
  // Without `classShocks` the label ends with the single market factor.
  const model = { type: 'lognormal', inflationMeanPct: 2.5, returnVolPct: 12 } as const;
  expect(marketModelLabel({ model })).toBe(
    'Lognormal: inflation mean 2.5%, return volatility 12%, single market factor',
  );
  const volatilityPctByClass = { usStocks: 16, intlStocks: 18, bonds: 6, cash: 1 };
  // The pattern leaves the class names open, since they come from the engine's defaults. The `$`
  // ensures that nothing follows the last volatility.
  expect(marketModelLabel({ model: { ...model, classShocks: { volatilityPctByClass } } })).toMatch(
    /, asset-class volatilities .+ 16%, .+ 18%, .+ 6%, .+ 1%$/,
  );
});
