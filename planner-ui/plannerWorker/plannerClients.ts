import type { StochasticFrontiers } from '#engine/montecarlo/frontiers.ts';
import type { RiskBasedGuardrailSolution } from '#engine/montecarlo/riskBasedGuardrails.ts';
import type {
  HistoricalStressSuitesView,
  HistoricalSuitesRequest,
} from '#engine/montecarlo/stressSuites.ts';
import type { ScenarioPlanComparison } from '#engine/projection/compare/compareScenarioPlans.ts';
import type { ScenarioComparisonRequest } from '#workers/planner/protocol.ts';
import type { SpendingSolveAnswer, SpendingSolveRequest } from '#workers/planner/spendingSolve.ts';
import type { MonteCarloSettings } from './monteCarloClient.ts';
import { runWorkerRequest } from './workerRequest.ts';

/** While a question is open: how far it is, and a way to withdraw it. */
export interface AskOptions {
  readonly onProgress?: (completed: number) => void;
  readonly signal?: AbortSignal;
}

export function runSpendingSolve(
  request: SpendingSolveRequest,
  options: AskOptions = {},
): Promise<SpendingSolveAnswer> {
  return runWorkerRequest({
    ...options,
    message: { channel: 'spendingSolve', request },
    answer: 'spendingSolveDone',
    errorLabel: 'Spending solver worker failed',
  });
}

export function runScenarioComparison(
  request: ScenarioComparisonRequest,
  options: AskOptions = {},
): Promise<ScenarioPlanComparison> {
  return runWorkerRequest({
    ...options,
    message: { channel: 'scenarioComparison', request },
    answer: 'scenarioComparisonDone',
    errorLabel: 'Scenario comparison worker failed',
  });
}

export function runStochasticFrontiers(
  settings: MonteCarloSettings,
  options: AskOptions = {},
): Promise<StochasticFrontiers> {
  return runWorkerRequest({
    ...options,
    message: { channel: 'monteCarlo', request: { ...settings, kind: 'frontiers' } },
    answer: 'frontiersDone',
    errorLabel: 'Frontier worker failed',
  });
}

export function runHistoricalStressSuiteViews(
  request: HistoricalSuitesRequest,
  options: AskOptions = {},
): Promise<HistoricalStressSuitesView> {
  return runWorkerRequest({
    ...options,
    message: { channel: 'monteCarlo', request: { ...request, kind: 'historicalSuites' } },
    answer: 'historicalSuitesDone',
    errorLabel: 'Historical stress worker failed',
  });
}

export function runRiskBasedGuardrailSolve(
  settings: MonteCarloSettings,
  options: AskOptions = {},
): Promise<RiskBasedGuardrailSolution> {
  return runWorkerRequest({
    ...options,
    message: { channel: 'monteCarlo', request: { ...settings, kind: 'riskBasedGuardrails' } },
    answer: 'riskBasedDone',
    errorLabel: 'Risk-based guardrail solver failed',
  });
}
