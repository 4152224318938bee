/*
 * Maps the name of each planner question to the function that answers it. A function receives the
 * question and an asker, through which it can report progress or transfer buffers. Because the
 * table is checked with `satisfies`, it keeps its exact names and signatures, on which typed
 * callers such as the tests rely.
 */
import { runRelocationCompareRequest } from '#engine/compare/relocation/workerRequest.ts';
import { previewInsight } from '#engine/insights/previewInsight.ts';
import { buildAnnuitizationSweep } from '#engine/montecarlo/annuitizationSweep.ts';
import {
  buildRetirementAgeSuccessFrontier,
  buildSpendingSuccessFrontier,
} from '#engine/montecarlo/frontiers.ts';
import {
  type GuardrailRequest,
  solveRiskBasedGuardrails,
} from '#engine/montecarlo/riskBasedGuardrails.ts';
import { runHistoricalStressSuites } from '#engine/montecarlo/stressSuites.ts';
import type { OptimizeRequest } from '#engine/optimizer/types/answer.ts';
import type { Questions } from '../answerQuestions.ts';
import { runClaimAgeSweepRequest, runClaimMonthRequest } from './claimAges.ts';
import { frontierQuestion } from './frontierQuestion.ts';
import { runMcRequest } from './marketPaths.ts';
import { runScenarioComparisonRequest } from './scenarioComparison.ts';
import { runSpendingSolveRequest } from './spendingSolve.ts';
import { runSurvivorTransitionRequest } from './survivorTransition.ts';

/**
 * Calculations that take too long for the window itself, which would not respond to input
 * meanwhile.
 */
export const plannerQuestions = {
  monteCarlo: runMcRequest,
  spendingFrontier: frontierQuestion(buildSpendingSuccessFrontier),
  retirementFrontier: frontierQuestion(buildRetirementAgeSuccessFrontier),
  annuitizationSweep: frontierQuestion(buildAnnuitizationSweep),
  historicalSuites: runHistoricalStressSuites,
  // The solver wants the progress callback itself as its second argument, not the whole asker, so
  // it cannot be listed directly.
  riskBasedGuardrails: (request: GuardrailRequest, { onProgress }) =>
    solveRiskBasedGuardrails(request, onProgress),
  spendingSolve: runSpendingSolveRequest,
  claimAgeSweep: runClaimAgeSweepRequest,
  claimMonths: runClaimMonthRequest,
  survivorTransition: runSurvivorTransitionRequest,
  scenarioComparison: runScenarioComparisonRequest,
  relocation: runRelocationCompareRequest,
  insightPreview: previewInsight,
  /** Loads the solver only for this question, because no other needs it. */
  optimize: async (request: OptimizeRequest) => {
    // A static import of this module would load it when the worker starts. The module stays cached
    // after the first import, so later questions do not load it again. The type import above costs
    // nothing, as types are erased.
    const { answerOptimize } = await import('./optimize.ts');
    return answerOptimize(request);
  },
} satisfies Questions;
