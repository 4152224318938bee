import {
  compareScenarioPlans,
  type ScenarioPlanComparison,
} from '#engine/compare/compareScenarioPlans.ts';
import type { Plan } from '#engine/model/plan.ts';
import type { MonteCarloRun } from '#engine/montecarlo/monteCarloRecords.ts';
import { taxCalculatorFor } from '#engine/tax/taxCalculator.ts';
import { askPlanner } from '#planner-ui/plannerWorker/askPlanner.ts';
import { hostWorkerCount } from '#planner-ui/plannerWorker/monteCarloClient.ts';
import { runSpendingSolve } from '#planner-ui/plannerWorker/spendingClient.ts';
import { WorkerUnavailableError } from '#planner-ui/plannerWorker/workerPool.ts';
import type { SpendingSolveRequest } from '#workers/planner/spendingSolve.ts';
import {
  type MeetingRiskComparison,
  type MeetingRiskRequest,
  meetingPathShares,
  meetingRiskComparison,
  type RunPaths,
  runMeetingPathChunk,
  runMeetingPathShare,
} from './meetingPaths.ts';
import { createTurns, type Turns } from './workerTurns.ts';

export interface MeetingComparisonRequest {
  readonly baselinePlan: Plan;
  readonly proposalPlan: Plan;
  readonly startYear: number;
}

interface MeetingRunOptions {
  /** Once aborted, the request fails and asks workers nothing more. */
  readonly signal?: AbortSignal;
}

interface MeetingRiskOptions extends MeetingRunOptions {
  readonly onProgress?: (completed: number, total: number) => void;
}

interface MeetingRunnerDeps {
  readonly ask?: typeof askPlanner;
  /** The number of workers does not affect the figures. */
  readonly workerCount?: number;
}

/** Projects both plans once. If no worker can start, the window does it itself. */
export function createMeetingComparisonRunner({ ask = askPlanner }: MeetingRunnerDeps = {}) {
  const inTurn = createTurns(1);
  return async (
    request: MeetingComparisonRequest,
    { signal }: MeetingRunOptions = {},
  ): Promise<ScenarioPlanComparison> => {
    const { baselinePlan: baseline, proposalPlan: proposal, startYear } = request;
    return runWorkerJob(
      () => ask('scenarioComparison', { baseline, proposal, startYear }, WORDS),
      (reply) => (reply?.headline ? reply : undefined),
      inTurn,
      signal,
    ).catch((error) => withoutWorkers(error, signal, () => computeMeetingComparison(request)));
  };
}

/**
 * Searches for the most that a plan lets the household spend. Solves up to two plans at the same
 * time.
 */
function createMeetingSpendingRunner(solve = runSpendingSolve) {
  const inTurn = createTurns(2);
  return (request: SpendingSolveRequest, { signal }: MeetingRunOptions = {}) =>
    runWorkerJob(
      () => solve(request),
      (answer) => answer,
      inTurn,
      signal,
    );
}

/**
 * Runs both plans on random market paths, on all workers at once. If no worker can start, the
 * window does it itself.
 */
export function createMeetingRiskRunner({
  ask = askPlanner,
  workerCount = hostWorkerCount(),
}: MeetingRunnerDeps = {}) {
  const inTurn = createTurns(workerCount);
  return async (
    request: MeetingRiskRequest,
    { signal, onProgress = () => {} }: MeetingRiskOptions = {},
  ): Promise<MeetingRiskComparison> => {
    const run = (workers: number, runPaths: (stop: AbortSignal) => RunPaths) =>
      runShares(request, workers, runPaths, onProgress, signal);
    return run(workerCount, (stop) => pathsOnWorkers(ask, inTurn, stop)).catch((error) =>
      withoutWorkers(error, signal, () => run(1, pathsInWindow)),
    );
  };
}

export const runMeetingComparison = createMeetingComparisonRunner();
export const runMeetingSpending = createMeetingSpendingRunner();
export const runMeetingRisk = createMeetingRiskRunner();

const WORDS = { errorLabel: 'Meeting comparison worker failed' };

/** Waits for its turn, then asks a worker one question. Throws if `signal` is aborted. */
export async function runWorkerJob<Reply, Result>(
  ask: () => Promise<Reply>,
  /** Returns undefined for a reply of another shape. */
  accept: (reply: Reply) => Result | undefined,
  inTurn: Turns,
  signal?: AbortSignal,
): Promise<Result> {
  const reply = await inTurn(() => {
    signal?.throwIfAborted();
    return ask();
  });
  signal?.throwIfAborted();
  const result = accept(reply);
  if (result === undefined) throw new Error('Meeting worker sent an unexpected reply.');
  return result;
}

async function withoutWorkers<Result>(
  error: unknown,
  signal: AbortSignal | undefined,
  compute: () => Result | Promise<Result>,
): Promise<Result> {
  if (!(error instanceof WorkerUnavailableError)) throw error;
  await nextTurn();
  signal?.throwIfAborted();
  return compute();
}

const computeMeetingComparison = ({
  baselinePlan,
  proposalPlan,
  startYear,
}: MeetingComparisonRequest): ScenarioPlanComparison =>
  compareScenarioPlans(baselinePlan, proposalPlan, {
    startYear,
    taxCalculatorForPlan: taxCalculatorFor,
  });

async function runShares(
  request: MeetingRiskRequest,
  workerCount: number,
  runPaths: (stop: AbortSignal) => RunPaths,
  onProgress: (completed: number, total: number) => void,
  signal?: AbortSignal,
): Promise<MeetingRiskComparison> {
  signal?.throwIfAborted();
  const { runs } = request;
  const total = runs.baseline.pathCount + runs.proposal.pathCount;
  const shares = meetingPathShares(request, workerCount);
  const completed = shares.map(() => 0);
  const failed = new AbortController();
  const run = runPaths(signal ? AbortSignal.any([signal, failed.signal]) : failed.signal);
  try {
    const results = await Promise.all(
      shares.map((share, place) =>
        runMeetingPathShare(share, run, (done) => {
          completed[place] = done;
          onProgress(
            completed.reduce((sum, ofShare) => sum + ofShare, 0),
            total,
          );
        }),
      ),
    );
    return meetingRiskComparison(runs, shares.flat(), results.flat());
  } catch (error) {
    // Otherwise the other shares would go on, although the run has already failed.
    failed.abort(error);
    throw error;
  }
}

const pathsOnWorkers =
  (ask: typeof askPlanner, inTurn: Turns, stop: AbortSignal): RunPaths =>
  ({ plan, run, firstPathIndex, pathCount }) =>
    runWorkerJob(
      () => ask('monteCarlo', { plan, ...run, firstPathIndex, pathCount }, WORDS),
      (reply): MonteCarloRun | undefined => (reply?.paths ? reply : undefined),
      inTurn,
      stop,
    );

const pathsInWindow =
  (stop: AbortSignal): RunPaths =>
  async (chunk) => {
    // Lets the window react to the user between two ranges of paths.
    await nextTurn();
    stop.throwIfAborted();
    return runMeetingPathChunk(chunk);
  };

const nextTurn = (): Promise<void> => new Promise((resolve) => setTimeout(resolve));
