import { compareScalars, type ScalarComparison } from '#engine/compare/figures.ts';
import { createMarketModel } from '#engine/markets/createMarketModel.ts';
import type { LognormalConfig } from '#engine/markets/parametricModels.ts';
import type { Plan } from '#engine/model/plan.ts';
import { mergePathResults, runMonteCarloPaths } from '#engine/montecarlo/monteCarloPaths.ts';
import type { MonteCarloRun } from '#engine/montecarlo/monteCarloRecords.ts';
import { aggregateMonteCarlo } from '#engine/montecarlo/monteCarloSummary.ts';
import { taxCalculatorFor } from '#engine/tax/taxCalculator.ts';
import { PATHS_AT_ONCE, slicesOf } from '#planner-ui/plannerWorker/monteCarloClient.ts';

/** The settings of the Monte Carlo run for one of the two plans. */
export interface MeetingMonteCarloRun {
  readonly startYear: number;
  readonly model: LognormalConfig;
  readonly seed: number;
  readonly pathCount: number;
}

const SIDES = ['baseline', 'proposal'] as const;
export type MeetingSide = (typeof SIDES)[number];
export type MeetingMonteCarloRuns = Readonly<Record<MeetingSide, MeetingMonteCarloRun>>;

export interface MeetingRiskRequest {
  readonly baselinePlan: Plan;
  readonly proposalPlan: Plan;
  readonly runs: MeetingMonteCarloRuns;
}

/** A range of consecutive market paths for one of the two plans. */
export interface MeetingPathChunk {
  readonly side: MeetingSide;
  readonly plan: Plan;
  readonly run: MeetingMonteCarloRun;
  readonly firstPathIndex: number;
  readonly pathCount: number;
}

/** The success rates of both plans, and the runs that they come from. */
export interface MeetingRiskComparison {
  readonly provenance: MeetingMonteCarloRuns;
  readonly successRate: ScalarComparison;
}

/** Splits a run into parts of about the same size. */
export const pathSlices = (pathCount: number, parts: number) =>
  slicesOf(pathCount, parts).filter((slice) => slice.pathCount > 0);

/**
 * Divides the market paths of both plans evenly into shares, at most one for each worker. A share
 * has its baseline paths first, then those of the proposal.
 */
export function meetingPathShares(
  { baselinePlan, proposalPlan, runs }: MeetingRiskRequest,
  workerCount: number,
): MeetingPathChunk[][] {
  const mostPaths = Math.max(runs.baseline.pathCount, runs.proposal.pathCount);
  const count = Math.max(1, Math.min(workerCount, mostPaths));
  const plans = { baseline: baselinePlan, proposal: proposalPlan };
  const chunks = SIDES.map((side) => {
    const run = runs[side];
    const chunkOf = (slice: ReturnType<typeof pathSlices>[number]) => ({
      side,
      plan: plans[side],
      run,
      ...slice,
    });
    return pathSlices(run.pathCount, count).map(chunkOf);
  });
  return Array.from({ length: count }, (_, place) =>
    chunks.flatMap((ofSide) => ofSide[place] ?? []),
  ).filter((share) => share.length > 0);
}

/** Runs a range of consecutive market paths, either on a worker or in the window. */
export type RunPaths = (chunk: MeetingPathChunk) => Promise<MonteCarloRun>;

/**
 * Runs only a few market paths at a time, so that workers are soon free if the adviser chooses
 * another card.
 */
export async function runMeetingPathShare(
  share: readonly MeetingPathChunk[],
  runPaths: RunPaths,
  onProgress: (completed: number) => void,
): Promise<MonteCarloRun[]> {
  const results: MonteCarloRun[] = [];
  let completed = 0;
  for (const chunk of share) {
    const found: MonteCarloRun[] = [];
    for (const slice of pathSlices(chunk.pathCount, Math.ceil(chunk.pathCount / PATHS_AT_ONCE))) {
      const firstPathIndex = chunk.firstPathIndex + slice.firstPathIndex;
      found.push(await runPaths({ ...chunk, ...slice, firstPathIndex }));
      completed += slice.pathCount;
      onProgress(completed);
    }
    results.push(mergePathResults(found));
  }
  return results;
}

/** Runs market paths in the current thread. */
export function runMeetingPathChunk({
  plan,
  run: { model, startYear, seed },
  firstPathIndex,
  pathCount,
}: MeetingPathChunk): MonteCarloRun {
  return runMonteCarloPaths(plan, {
    startYear,
    taxCalculator: taxCalculatorFor(plan),
    model: createMarketModel(model),
    seed,
    pathCount,
    firstPathIndex,
  });
}

/** Combines the results of all chunks. Each result must have the same position as its chunk. */
export function meetingRiskComparison(
  runs: MeetingMonteCarloRuns,
  chunks: readonly MeetingPathChunk[],
  results: readonly (MonteCarloRun | undefined)[],
): MeetingRiskComparison {
  const found = chunks.flatMap((chunk, place) => {
    const result = results[place];
    return result ? { chunk, result } : [];
  });
  if (found.length !== chunks.length || found.length !== results.length) {
    throw new Error('Meeting Monte Carlo results do not match their chunks.');
  }
  const successRateOf = (side: MeetingSide): number => {
    const ofSide = found
      .filter(({ chunk }) => chunk.side === side)
      .sort((a, b) => a.chunk.firstPathIndex - b.chunk.firstPathIndex);
    return aggregateMonteCarlo(mergePathResults(ofSide.map(({ result }) => result))).successRate;
  };
  return {
    provenance: structuredClone(runs),
    successRate: compareScalars(successRateOf('baseline'), successRateOf('proposal')),
  };
}
