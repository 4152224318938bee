import { addAmount } from '../foundation/addAmount.ts';
import {
  ascending,
  type Histogram,
  histogramFor,
  mean,
  type PercentileSet,
  percentile,
  percentileSet,
  share,
  total,
} from './distribution.ts';
import type {
  FlexibleGoalTotals,
  GuardrailActionCounts,
  MonteCarloPath,
  MonteCarloRun,
} from './monteCarloRecords.ts';

/**
 * How a plan fares over many markets. Success rates and probabilities are fractions of the paths.
 */
export interface MonteCarloSummary {
  readonly pathCount: number;
  readonly lastingPathCount: number;
  /** The fraction of paths whose money lasts. */
  readonly successRate: number;
  readonly requiredFloorSuccessRate: number;
  readonly targetLifestyleSuccessRate: number;
  readonly targetAttainmentPct: PercentileSet;
  readonly averageAnnualTargetShortfall: number;
  readonly p90AverageAnnualTargetShortfall: number;
  readonly averageYearsBelowTarget: number;
  /**
   * The funded fraction of all ideal spending, or 1 if none was intended. `excessFundingRate` is
   * the same for excess spending.
   */
  readonly idealFundingRate: number;
  readonly excessFundingRate: number;
  readonly flexibleGoals: FlexibleGoalTotals;
  readonly guardrailActionCounts: GuardrailActionCounts;
  readonly adjustments: SpendingAdjustments;
  readonly downsideRisk: DownsideRisk;
  readonly spendingShortfall: SpendingShortfall;
  /** The investable assets of each projected year. */
  readonly fan: readonly FanYear[];
  readonly endingInvestable: EndingDistribution;
  readonly endingNetWorth: EndingDistribution;
  readonly endingAfterTaxEstate: EndingDistribution;
  readonly depletionYearCounts: readonly DepletionYearCount[];
  /** The year by which half of the failing paths have failed. Null if none fails. */
  readonly medianFirstDepletionYear: number | null;
  readonly depletionProbabilityByYear: readonly DepletionProbability[];
}

/**
 * What guardrails do to spending, and how often money is left. The size and length of cuts are
 * averages and percentiles of the paths that have a cut.
 */
interface SpendingAdjustments {
  readonly pathsWithCut: number;
  readonly pathsWithRaise: number;
  readonly medianMaxCutDepth: number;
  readonly p90MaxCutDepth: number;
  readonly averageCutYears: number;
  readonly p90CutYears: number;
  readonly averageLongestCutSpellYears: number;
  readonly probEndingSurplus: number;
  /** Null if the plan has no bequest target or the run no paths. */
  readonly probEndingAboveBequestTarget: number | null;
}

/** The expected shortfalls are averages of the paths that run out of money. */
interface DownsideRisk {
  readonly failureRate: number;
  readonly failingPathCount: number;
  readonly expectedShortfallDollars: number;
  readonly expectedRequiredShortfallDollars: number;
  readonly expectedTargetShortfallDollars: number;
  readonly p90TotalShortfallDollars: number;
}

/** Figures over all paths, even those that do not run out of money. */
interface SpendingShortfall {
  readonly averageTotalShortfallDollars: number;
  readonly averageRequiredShortfallDollars: number;
  readonly averageTargetShortfallDollars: number;
  readonly p90TotalShortfallDollars: number;
}

export interface FanYear extends PercentileSet {
  readonly year: number;
}

interface EndingDistribution {
  readonly percentiles: PercentileSet;
  readonly histogram: Histogram;
}

/** How many paths run out of money in a year. */
interface DepletionYearCount {
  readonly year: number;
  readonly count: number;
}

interface DepletionProbability extends DepletionYearCount {
  readonly probability: number;
  /** The fraction of the paths that run out of money in or before the year. */
  readonly cumulativeProbability: number;
}

export function aggregateMonteCarlo(
  { paths, startYear }: Pick<MonteCarloRun, 'paths' | 'startYear'>,
  histogramBins = 30,
): MonteCarloSummary {
  const failing = paths.filter((path) => path.depletionYear !== null);
  const depletionYearCounts = countDepletionYears(paths);
  const p90TotalShortfallDollars = percentile(
    ascending(paths, (path) => path.totalShortfall),
    90,
  );
  const ending = (figure: (path: MonteCarloPath) => number): EndingDistribution => {
    const sorted = ascending(paths, figure);
    return { percentiles: percentileSet(sorted), histogram: histogramFor(sorted, histogramBins) };
  };
  return {
    pathCount: paths.length,
    lastingPathCount: paths.length - failing.length,
    successRate: share(paths, (path) => path.depletionYear === null),
    requiredFloorSuccessRate: share(paths, (path) => path.requiredFloorMet),
    targetLifestyleSuccessRate: share(paths, (path) => path.targetLifestyleMet),
    targetAttainmentPct: percentileSet(ascending(paths, (path) => path.targetAttainmentPct)),
    averageAnnualTargetShortfall: mean(paths, (path) => path.averageAnnualTargetShortfall),
    p90AverageAnnualTargetShortfall: percentile(
      ascending(paths, (path) => path.averageAnnualTargetShortfall),
      90,
    ),
    averageYearsBelowTarget: mean(paths, (path) => path.yearsBelowTarget),
    idealFundingRate: fundingRate(
      total(paths, (path) => path.idealFunded),
      total(paths, (path) => path.idealIntended),
    ),
    excessFundingRate: fundingRate(
      total(paths, (path) => path.excessFunded),
      total(paths, (path) => path.excessIntended),
    ),
    flexibleGoals: flexibleGoalTotals(paths),
    guardrailActionCounts: guardrailActionCounts(paths),
    adjustments: spendingAdjustments(paths),
    downsideRisk: {
      failureRate: share(paths, (path) => path.depletionYear !== null),
      failingPathCount: failing.length,
      expectedShortfallDollars: mean(failing, (path) => path.totalShortfall),
      expectedRequiredShortfallDollars: mean(failing, (path) => path.totalRequiredShortfall),
      expectedTargetShortfallDollars: mean(failing, (path) => path.totalTargetShortfall),
      p90TotalShortfallDollars,
    },
    spendingShortfall: {
      averageTotalShortfallDollars: mean(paths, (path) => path.totalShortfall),
      averageRequiredShortfallDollars: mean(paths, (path) => path.totalRequiredShortfall),
      averageTargetShortfallDollars: mean(paths, (path) => path.totalTargetShortfall),
      p90TotalShortfallDollars,
    },
    fan: fanOf(paths, startYear),
    endingInvestable: ending((path) => path.endingInvestable),
    endingNetWorth: ending((path) => path.endingNetWorth),
    endingAfterTaxEstate: ending((path) => path.endingAfterTaxEstate),
    depletionYearCounts,
    medianFirstDepletionYear: medianYear(depletionYearCounts, failing.length),
    depletionProbabilityByYear: depletionProbabilities(depletionYearCounts, paths.length),
  };
}

function fundingRate(funded: number, intended: number): number {
  return intended > 0 ? funded / intended : 1;
}

function flexibleGoalTotals(paths: readonly MonteCarloPath[]): FlexibleGoalTotals {
  const sumOf = (figure: keyof FlexibleGoalTotals) =>
    total(paths, (path) => path.flexibleGoals[figure]);
  return {
    funded: sumOf('funded'),
    partiallyFunded: sumOf('partiallyFunded'),
    deferred: sumOf('deferred'),
    skipped: sumOf('skipped'),
    fundedAmount: sumOf('fundedAmount'),
    unfundedAmount: sumOf('unfundedAmount'),
  };
}

function guardrailActionCounts(paths: readonly MonteCarloPath[]): GuardrailActionCounts {
  return {
    cut: total(paths, (path) => path.guardrailActionCounts.cut),
    raise: total(paths, (path) => path.guardrailActionCounts.raise),
    hold: total(paths, (path) => path.guardrailActionCounts.hold),
  };
}

function spendingAdjustments(paths: readonly MonteCarloPath[]): SpendingAdjustments {
  const cutting = paths.filter((path) => path.guardrailCutYears > 0);
  const cutDepths = ascending(cutting, (path) => path.maxGuardrailCutDepth);
  const withBequestTarget = paths.filter((path) => path.endingAboveBequestTarget !== null);
  return {
    pathsWithCut: share(paths, (path) => path.guardrailCutYears > 0),
    pathsWithRaise: share(paths, (path) => path.guardrailActionCounts.raise > 0),
    medianMaxCutDepth: percentile(cutDepths, 50),
    p90MaxCutDepth: percentile(cutDepths, 90),
    averageCutYears: mean(cutting, (path) => path.guardrailCutYears),
    p90CutYears: percentile(
      ascending(cutting, (path) => path.guardrailCutYears),
      90,
    ),
    averageLongestCutSpellYears: mean(cutting, (path) => path.longestGuardrailCutSpellYears),
    probEndingSurplus: share(paths, (path) => path.endingAfterTaxEstate > 0),
    probEndingAboveBequestTarget:
      withBequestTarget.length === 0
        ? null
        : share(withBequestTarget, (path) => path.endingAboveBequestTarget === true),
  };
}

/** All paths of a run have the same years. */
function fanOf(paths: readonly MonteCarloPath[], startYear: number): readonly FanYear[] {
  const yearCount = paths[0]?.investableByYear.length ?? 0;
  return Array.from({ length: yearCount }, (_, index) => ({
    year: startYear + index,
    ...percentileSet(ascending(paths, (path) => path.investableByYear[index] ?? 0)),
  }));
}

function countDepletionYears(paths: readonly MonteCarloPath[]): readonly DepletionYearCount[] {
  const countByYear = new Map<number, number>();
  for (const { depletionYear } of paths) {
    if (depletionYear !== null) addAmount(countByYear, depletionYear, 1);
  }
  return [...countByYear].map(([year, count]) => ({ year, count })).sort((a, b) => a.year - b.year);
}

/** Returns a year in which a path fails, never the mean of two years. */
function medianYear(
  depletionYearCounts: readonly DepletionYearCount[],
  failingPathCount: number,
): number | null {
  let failed = 0;
  for (const { year, count } of depletionYearCounts) {
    failed += count;
    if (failed >= failingPathCount / 2) return year;
  }
  return null;
}

function depletionProbabilities(
  depletionYearCounts: readonly DepletionYearCount[],
  pathCount: number,
): readonly DepletionProbability[] {
  let cumulativeProbability = 0;
  return depletionYearCounts.map(({ year, count }) => {
    const probability = count / pathCount;
    cumulativeProbability += probability;
    return { year, count, probability, cumulativeProbability };
  });
}
