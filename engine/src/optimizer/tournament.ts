import { createDecisionContext } from '../decisions/evaluateCandidate.ts';
import type { ObjectivePolicy } from '../decisions/objectivePolicies.ts';
import type { Plan } from '../model/planSchema.ts';
import type { SimulateOptions } from '../projection/simulate/simulateOptions.ts';
import type { ProjectionResult } from '../projection/simulate/simulatePlan.ts';
import { runEstateTournament } from './estateTournament.ts';
import { fallbackTournament } from './fallbackTournament.ts';
import { runPolicyRankedTournament } from './policyTournament.ts';
import type { PostProcessedSchedule } from './types/schedule.ts';
import type { TournamentOptions, TournamentResult } from './types/tournament.ts';
import { readinessVetoFor } from './vetoes.ts';

/**
 * Decides which conversions the optimizer recommends. Every schedule is priced on the whole
 * projection. A new one is recommended only if it names the accounts that it converts.
 */
export function runExactLedgerTournament(
  plan: Plan,
  baselineResult: ProjectionResult,
  postProcessed: PostProcessedSchedule | null,
  simulateOptions: SimulateOptions,
  options: TournamentOptions = {},
): TournamentResult {
  const { policy } = options;
  if (isEstateObjective(policy)) {
    const context = createDecisionContext(plan, simulateOptions, { result: baselineResult });
    return runEstateTournament(context, postProcessed, options);
  }
  const { tournament, winnerResult } = runPolicyRankedTournament(
    plan,
    baselineResult,
    postProcessed,
    simulateOptions,
    policy,
  );
  const { winnerSource, winnerCandidateId, winnerLabel, winnerConversions, winnerValidation } =
    tournament;
  if (
    winnerSource === 'incumbent' ||
    winnerSource === 'none' ||
    !winnerValidation ||
    !winnerResult
  ) {
    return tournament;
  }
  const veto = readinessVetoFor(
    winnerSource,
    winnerCandidateId,
    winnerLabel,
    winnerConversions,
    winnerValidation,
    winnerResult,
  );
  if (veto === null) return tournament;
  const { candidates, policyId } = tournament;
  return fallbackTournament(plan, baselineResult, candidates, policyId, null, veto);
}

/** Whether the objective is the after-tax estate, as it is if no policy is given. */
export const isEstateObjective = (policy: ObjectivePolicy | undefined): policy is undefined =>
  policy === undefined || policy.id === 'max-after-tax-estate';
