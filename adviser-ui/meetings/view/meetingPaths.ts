import { compareScalars, type ScalarComparison } from '#engine/compare/figures.ts';
import { createMarketModel } from '#engine/markets/createMarketModel.ts';
import type { LognormalConfig } from '#engine/markets/parametricModels.ts';
import type { Plan } from '#engine/model/plan.ts';
import { mergePathResults, runMonteCarloPaths } from '#engine/montecarlo/monteCarloPaths.ts';
import type { MonteCarloRun } from '#engine/montecarlo/monteCarloRecords.ts';
import { aggregateMonteCarlo } from '#engine/montecarlo/monteCarloSummary.ts';
import { taxCalculatorFor } from '#engine/tax/taxCalculator.ts';
import { PATHS_AT_ONCE, slicesOf } from '#planner-ui/plannerWorker/monteCarloClient.ts';

/** The random markets of one of the two plans. */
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

/** Markets of one side that follow one another. */
export interface MeetingPathChunk {
  readonly side: MeetingSide;
  readonly plan: Plan;
  readonly run: MeetingMonteCarloRun;
  readonly firstPathIndex: number;
  readonly pathCount: number;
}

/** How often the money of both plans lasts, and in which markets that was found. */
export interface MeetingRiskComparison {
  readonly provenance: MeetingMonteCarloRuns;
  readonly successRate: ScalarComparison;
}

/** Parts of a run that are as long as one another. */
export const pathSlices = (pathCount: number, parts: number) =>
  slicesOf(pathCount, parts).filter((slice) => slice.pathCount > 0);

/** What each of several workers does: about as many markets of one side as the others, then of the other. */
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

/** Runs markets that follow one another, wherever that is done. */
export type RunPaths = (chunk: MeetingPathChunk) => Promise<MonteCarloRun>;

/** A few markets at a time, so that whoever runs them is soon free of a card that is left. */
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

/** Runs them here and now. */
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

/** Joins what the workers found, each chunk's result in the place of its chunk. */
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
