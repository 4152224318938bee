import { runFrontierRequest } from '#engine/montecarlo/frontiers.ts';
import {
  type GuardrailRequest,
  solveRiskBasedGuardrails,
} from '#engine/montecarlo/riskBasedGuardrails.ts';
import { runHistoricalStressSuites } from '#engine/montecarlo/stressSuites.ts';
import type { Questions } from '../answerQuestions.ts';
import { runMcRequest } from './marketPaths.ts';
import { runScenarioComparisonRequest } from './scenarioComparison.ts';
import { runSpendingSolveRequest } from './spendingSolve.ts';

/** What takes the planner longer than a keystroke. */
export const plannerQuestions = {
  monteCarlo: runMcRequest,
  frontiers: runFrontierRequest,
  historicalSuites: runHistoricalStressSuites,
  riskBasedGuardrails: (request: GuardrailRequest, { onProgress }) =>
    solveRiskBasedGuardrails(request, onProgress),
  spendingSolve: runSpendingSolveRequest,
  scenarioComparison: runScenarioComparisonRequest,
} satisfies Questions;
