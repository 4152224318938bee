import { objectivePolicyForPlan } from '../decisions/objectivePolicies.ts';
import { taxCalculatorFor } from '../tax/taxCalculator.ts';
import { optimizePlanCoOptimizingClaimAge } from './claimAgeSearch.ts';
import {
  DEFAULT_OPTIMIZE_CONVERGENCE_ITERATIONS,
  DEFAULT_OPTIMIZE_SEARCH_BUDGET,
} from './constants.ts';
import { optimizePlan } from './optimizePlan.ts';
import { getHighs } from './solver/highsSolver.ts';
import type {
  OptimizePlanOptions,
  OptimizeRequest,
  OptimizeResult,
  PostProcessingSummary,
  TrimmedTournament,
} from './types/answer.ts';
import type { LocateFile } from './types/input.ts';
import type { PostProcessedSchedule } from './types/schedule.ts';
import type { TournamentResult } from './types/tournament.ts';

/** Answers the question which conversions leave a household best off. */
export async function runOptimizeRequest(
  request: OptimizeRequest,
  locateFile?: LocateFile,
): Promise<OptimizeResult> {
  // Starts to load the solver while the plan is projected. A failure is ignored here, because the
  // first solve needs the solver, too, and reports it.
  getHighs(locateFile).catch(() => {});
  const { plan, coOptimizeClaimAge = false } = request;
  const options = optionsOf(request, locateFile);
  const { claimAge, ...optimization } = coOptimizeClaimAge
    ? await optimizePlanCoOptimizingClaimAge(plan, options)
    : { ...(await optimizePlan(plan, options)), claimAge: null };
  return {
    schedule: optimization.schedule,
    postProcessed: summarizePostProcessing(optimization.postProcessed),
    tournament: summarizeTournament(optimization.tournament),
    convergence: optimization.convergence,
    claimAge,
  };
}

function optionsOf(
  {
    plan,
    startYear,
    objectivePolicyId,
    liquidationRatePct,
    timeLimitSec,
    searchSimulationBudget = DEFAULT_OPTIMIZE_SEARCH_BUDGET,
    convergenceIterations = DEFAULT_OPTIMIZE_CONVERGENCE_ITERATIONS,
  }: OptimizeRequest,
  locateFile: LocateFile | undefined,
): OptimizePlanOptions {
  return {
    startYear,
    taxCalculator: taxCalculatorFor(plan),
    liquidationRatePct,
    solver: { timeLimitSec, locateFile },
    search: searchSimulationBudget > 0 && { maxSimulations: searchSimulationBudget },
    convergence: convergenceIterations > 1 && { maxIterations: convergenceIterations },
    policy: objectivePolicyId && objectivePolicyForPlan(objectivePolicyId, plan),
  };
}

export function summarizePostProcessing(
  postProcessed: PostProcessedSchedule | null,
): PostProcessingSummary | null {
  if (postProcessed === null) return null;
  const { rawResult: _, cleanedResult, ...summary } = postProcessed;
  return {
    ...summary,
    cleanedExecutionByYear: cleanedResult.years.map(({ year, rothConversion }) => ({
      year,
      rothConversion,
    })),
  };
}

export function summarizeTournament(tournament: TournamentResult): TrimmedTournament {
  const { retirementActionReadinessVeto: veto } = tournament;
  if (veto === null) return { ...tournament, retirementActionReadinessVeto: null };
  const { vetoedResult: _, ...retirementActionReadinessVeto } = veto;
  return { ...tournament, retirementActionReadinessVeto };
}
