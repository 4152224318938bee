import { expect, test } from 'vitest';
import type { MonteCarloRun } from '#engine/montecarlo/monteCarloRecords.ts';
import { exampleOf } from '#planner-ui/examples/testing/exampleOf.ts';
import {
  type MeetingRiskRequest,
  meetingPathShares,
  meetingRiskComparison,
  runMeetingPathChunk,
  runMeetingPathShare,
} from './meetingPaths.ts';
import { meetingMonteCarloRuns } from './riskTexts.ts';

const plan = exampleOf('example-couple');
const runPlan = { plan, startYear: 2026 };
const { baseline: run } = meetingMonteCarloRuns({ baseline: runPlan, proposal: runPlan });

const requestOf = (baseline: number, proposal: number): MeetingRiskRequest => ({
  baselinePlan: plan,
  proposalPlan: { ...plan, expenses: { ...plan.expenses, baseAnnual: 150_000 } },
  runs: {
    baseline: { ...run, pathCount: baseline },
    proposal: { ...run, pathCount: proposal },
  },
});

test.each([
  [
    'two sides of different length',
    10,
    2,
    4,
    [['b0+3', 'p0+1'], ['b3+3', 'p1+1'], ['b6+2'], ['b8+2']],
  ],
  ['more workers than paths', 2, 1, 8, [['b0+1', 'p0+1'], ['b1+1']]],
  ['no worker', 7, 0, 0, [['b0+7']]],
] as const)(
  '%s: each share has about as many paths',
  (_what, baseline, proposal, workers, shares) => {
    const found = meetingPathShares(requestOf(baseline, proposal), workers).map((share) =>
      share.map((chunk) => `${chunk.side[0]}${chunk.firstPathIndex}+${chunk.pathCount}`),
    );
    expect(found).toEqual(shares);
  },
);

test('the rates are the same however the markets are shared, and in whatever order they come back', async () => {
  const request = requestOf(24, 12);
  const comparisonOn = async (workers: number) => {
    const shares = meetingPathShares(request, workers).reverse();
    const results: MonteCarloRun[][] = [];
    for (const share of shares) {
      results.push(
        await runMeetingPathShare(
          share,
          async (chunk) => runMeetingPathChunk(chunk),
          () => {},
        ),
      );
    }
    return meetingRiskComparison(request.runs, shares.flat(), results.flat());
  };
  const alone = await comparisonOn(1);
  expect(alone.successRate.baseline).not.toBe(alone.successRate.proposal);
  expect(await comparisonOn(5)).toEqual(alone);
  expect(alone.provenance).toEqual(request.runs);
});

test('a chunk without a result is never left out in silence', () => {
  const request = requestOf(2, 2);
  const chunks = meetingPathShares(request, 1).flat();
  expect(() => meetingRiskComparison(request.runs, chunks, [undefined, undefined])).toThrow(
    'Meeting Monte Carlo results do not match their chunks.',
  );
});
