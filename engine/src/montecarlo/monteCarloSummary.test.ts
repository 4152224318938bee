import { expect, test } from 'vitest';
import type { MonteCarloPath } from './monteCarloRecords.ts';
import { aggregateMonteCarlo } from './monteCarloSummary.ts';

/** A path on which nothing goes wrong, save for what is given. */
function path(differences: Partial<MonteCarloPath> = {}): MonteCarloPath {
  return {
    investableByYear: Float64Array.of(100, 200),
    endingInvestable: 200,
    endingNetWorth: 200,
    endingAfterTaxEstate: 200,
    depletionYear: null,
    totalShortfall: 0,
    totalRequiredShortfall: 0,
    totalTargetShortfall: 0,
    requiredFloorMet: true,
    targetLifestyleMet: true,
    targetAttainmentPct: 1,
    averageAnnualTargetShortfall: 0,
    yearsBelowTarget: 0,
    idealIntended: 0,
    idealFunded: 0,
    excessIntended: 0,
    excessFunded: 0,
    flexibleGoals: {
      funded: 1,
      partiallyFunded: 0,
      deferred: 2,
      skipped: 0,
      fundedAmount: 50,
      unfundedAmount: 0,
    },
    guardrailActionCounts: { cut: 0, raise: 0, hold: 2 },
    guardrailCutYears: 0,
    longestGuardrailCutSpellYears: 0,
    maxGuardrailCutDepth: 0,
    endingAboveBequestTarget: null,
    ...differences,
  };
}

function summaryOf(...paths: readonly MonteCarloPath[]) {
  return aggregateMonteCarlo({ startYear: 2030, paths });
}

test('a path that lasts may still miss its floor', () => {
  const summary = summaryOf(
    path(),
    path({ requiredFloorMet: false }),
    path({ depletionYear: 2031 }),
  );
  expect(summary.lastingPathCount).toBe(2);
  expect(summary.successRate).toBeCloseTo(2 / 3, 12);
  expect(summary.requiredFloorSuccessRate).toBeCloseTo(2 / 3, 12);
  expect(summary.targetLifestyleSuccessRate).toBe(1);
  expect(summary.flexibleGoals).toMatchObject({ funded: 3, deferred: 6, fundedAmount: 150 });
});

test('the expected shortfall is that of failing paths, the average that of all', () => {
  const { downsideRisk, spendingShortfall } = summaryOf(
    path(),
    path({ totalShortfall: 100, totalTargetShortfall: 100 }),
    path({ depletionYear: 2031, totalShortfall: 500, totalRequiredShortfall: 300 }),
  );
  expect(downsideRisk).toEqual({
    failureRate: 1 / 3,
    failingPathCount: 1,
    expectedShortfallDollars: 500,
    expectedRequiredShortfallDollars: 300,
    expectedTargetShortfallDollars: 0,
    p90TotalShortfallDollars: 420,
  });
  expect(spendingShortfall).toEqual({
    averageTotalShortfallDollars: 200,
    averageRequiredShortfallDollars: 100,
    averageTargetShortfallDollars: 100 / 3,
    p90TotalShortfallDollars: 420,
  });
});

test('failures add up by year, and half of them lead to the median', () => {
  const failingIn = (depletionYear: number) => path({ depletionYear });
  const summary = summaryOf(
    failingIn(2050),
    path(),
    failingIn(2041),
    failingIn(2050),
    failingIn(2041),
  );
  expect(summary.depletionProbabilityByYear).toEqual([
    { year: 2041, count: 2, probability: 0.4, cumulativeProbability: 0.4 },
    { year: 2050, count: 2, probability: 0.4, cumulativeProbability: 0.8 },
  ]);
  expect(summary.medianFirstDepletionYear).toBe(2041);
});

test('each year is ranked by itself', () => {
  const investable = (...years: number[]) => path({ investableByYear: Float64Array.from(years) });
  expect(summaryOf(investable(0, 1_000), investable(100, 9), investable(50, 100)).fan).toEqual([
    { year: 2030, p10: 10, p50: 50, p90: 90 },
    { year: 2031, p10: expect.closeTo(27.2, 12), p50: 100, p90: 820 },
  ]);
});

test('endings fall into bins, the largest into the last', () => {
  const endings = [0, 29, 300, 10].map((endingNetWorth) => path({ endingNetWorth }));
  const { histogram } = summaryOf(...endings).endingNetWorth;
  expect(histogram.binWidth).toBe(10);
  expect(histogram.counts).toEqual([1, 1, 1, ...Array(26).fill(0), 1]);
  expect(histogram.binCenters.slice(0, 2)).toEqual([5, 15]);

  const equal = summaryOf(path(), path()).endingNetWorth.histogram;
  expect(equal).toMatchObject({ min: 200, binWidth: 1, binCenters: Array(30).fill(200) });
  expect(equal.counts[0]).toBe(2);
});

test('cuts are told of the paths that have one', () => {
  const { adjustments } = summaryOf(
    path({ endingAboveBequestTarget: true }),
    path({ endingAboveBequestTarget: false, endingAfterTaxEstate: 0 }),
    path({
      guardrailActionCounts: { cut: 1, raise: 1, hold: 0 },
      guardrailCutYears: 4,
      longestGuardrailCutSpellYears: 3,
      maxGuardrailCutDepth: 0.2,
    }),
    path(),
  );
  expect(adjustments).toEqual({
    pathsWithCut: 0.25,
    pathsWithRaise: 0.25,
    medianMaxCutDepth: 0.2,
    p90MaxCutDepth: 0.2,
    averageCutYears: 4,
    p90CutYears: 4,
    averageLongestCutSpellYears: 3,
    probEndingSurplus: 0.75,
    probEndingAboveBequestTarget: 0.5,
  });
});

test('spending is funded by its sums, not by the mean of its rates', () => {
  const summary = summaryOf(
    path({ idealIntended: 900, idealFunded: 0 }),
    path({ idealIntended: 100, idealFunded: 100 }),
  );
  expect(summary.idealFundingRate).toBe(0.1);
  expect(summary.excessFundingRate).toBe(1);
});

test('a run without paths has figures too', () => {
  const summary = summaryOf();
  expect(summary).toMatchObject({
    successRate: 0,
    idealFundingRate: 1,
    targetAttainmentPct: { p10: 0, p50: 0, p90: 0 },
    downsideRisk: { failureRate: 0, expectedShortfallDollars: 0 },
    fan: [],
    medianFirstDepletionYear: null,
    depletionProbabilityByYear: [],
  });
  expect(summary.adjustments.probEndingAboveBequestTarget).toBeNull();
  expect(summary.endingInvestable.histogram).toEqual({
    min: 0,
    binWidth: 1,
    counts: Array(30).fill(0),
    binCenters: Array(30).fill(0),
  });
});
