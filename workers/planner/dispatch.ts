import { createMarketModel } from '#engine/montecarlo/createMarketModel.ts';
import { runFrontierRequest } from '#engine/montecarlo/frontiers.ts';
import { runMonteCarloPaths } from '#engine/montecarlo/monteCarloPaths.ts';
import type { MonteCarloRun } from '#engine/montecarlo/monteCarloRecords.ts';
import { solveRiskBasedGuardrails } from '#engine/montecarlo/riskBasedGuardrails.ts';
import { runHistoricalStressSuites } from '#engine/montecarlo/stressSuites.ts';
import { compareScenarioPlans } from '#engine/projection/compare/compareScenarioPlans.ts';
import { engineRefusalOf } from '#engine/projection/compare/engineRefusal.ts';
import { taxCalculatorFor } from '#engine/tax/taxCalculator.ts';
import type {
  MonteCarloWorkerRequest,
  PathsRequest,
  PlannerWorkerMessage,
  PlannerWorkerReply,
  ScenarioComparisonRequest,
} from './protocol.ts';
import { runSpendingSolveRequest } from './spendingSolve.ts';

/** Sends a reply to the window. What is transferred moves there, and is not copied. */
export type PostReply = (reply: PlannerWorkerReply, transferred?: Transferable[]) => void;

/** Answers the window's question, whatever becomes of it. */
export function dispatchPlannerWorkerRequest(message: PlannerWorkerMessage, post: PostReply): void {
  try {
    answer(message, post);
  } catch (error) {
    const refusal = engineRefusalOf(error);
    const text = error instanceof Error ? error.message : String(error);
    post({ type: 'error', message: text, ...(refusal && { refusal }) });
  }
}

function answer(message: PlannerWorkerMessage, post: PostReply): void {
  switch (message.channel) {
    case 'monteCarlo':
      handleMonteCarlo(message.request, post);
      return;
    case 'spendingSolve':
      post({ type: 'spendingSolveDone', result: runSpendingSolveRequest(message.request) });
      return;
    case 'scenarioComparison':
      compareScenario(message.request, post);
      return;
    default:
      throw new Error(
        `Unknown planner worker channel: ${(message as { readonly channel: unknown }).channel}`,
      );
  }
}

function handleMonteCarlo(request: MonteCarloWorkerRequest, post: PostReply): void {
  const onProgress = (completed: number) => post({ type: 'progress', completed });
  switch (request.kind) {
    case 'monteCarlo': {
      const result = runMcRequest(request, onProgress);
      post(
        { type: 'done', result },
        result.paths.map(({ investableByYear }) => investableByYear.buffer),
      );
      return;
    }
    case 'frontiers':
      post({ type: 'frontiersDone', result: runFrontierRequest(request) });
      return;
    case 'historicalSuites':
      post({ type: 'historicalSuitesDone', result: runHistoricalStressSuites(request) });
      return;
    case 'riskBasedGuardrails':
      post({ type: 'riskBasedDone', result: solveRiskBasedGuardrails(request, onProgress) });
  }
}

function runMcRequest(
  { plan, model, progressEvery, ...run }: PathsRequest,
  onProgress: (completed: number) => void,
): MonteCarloRun {
  return runMonteCarloPaths(plan, {
    ...run,
    taxCalculator: taxCalculatorFor(plan),
    model: createMarketModel(model),
    onPathDone: (completed) => {
      if (completed % progressEvery === 0) onProgress(completed);
    },
  });
}

function compareScenario(
  { baseline, proposal, stochastic, ...options }: ScenarioComparisonRequest,
  post: PostReply,
): void {
  const onProgress = (completed: number) => post({ type: 'progress', completed });
  const result = compareScenarioPlans(baseline, proposal, {
    ...options,
    taxCalculatorForPlan: taxCalculatorFor,
    ...(stochastic && { stochastic: { ...stochastic, onProgress } }),
  });
  post({ type: 'scenarioComparisonDone', result });
}
