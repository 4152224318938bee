/*
 * Ranks the simple Roth schedules and the solver's cleaned schedule by an objective the caller
 * picks, and reports the winner with its projection. Candidates are priced against the baseline,
 * and those with incomplete years or a lower living standard are removed before the ranking.
 * Metrics from random paths are added first where the objective is downside resilience. The
 * winner's id then decides the way out: the solver's schedule, a simple candidate that converts
 * something, or a fallback tournament that carries a veto and no result.
 */
import {
  type CandidateEvaluation,
  createDecisionContext,
  type DecisionContext,
} from '../decisions/evaluateCandidate.ts';
import type { ObjectivePolicy } from '../decisions/objectivePolicies.ts';
import { DEFAULT_MINIMUM_IMPROVEMENT, rankEvaluations } from '../decisions/ranking.ts';
import { buildLognormalModelConfigForPlan } from '../markets/lognormalMarketOfPlan.ts';
import type { Plan } from '../model/planSchema.ts';
import { DEFAULT_MONTE_CARLO_SEED } from '../montecarlo/monteCarloPaths.ts';
import type { SimulateOptions } from '../projection/simulate/simulateOptions.ts';
import type { ProjectionResult } from '../projection/simulate/simulatePlan.ts';
import { contenderOf } from './contender.ts';
import { fallbackTournament, finalizedTournament } from './fallbackTournament.ts';
import { isFullyPriced } from './fullyPriced.ts';
import { calculatedBeneficial } from './ledgerValidation.ts';
import { keepsLivingStandard, livingStandardOf } from './livingStandard.ts';
import { policyRankablePostProcessedSchedule } from './postProcessing.ts';
import { buildRichCandidates } from './pricedCandidates.ts';
import { attachStochasticMetrics } from './stochasticMetrics.ts';
import type { PostProcessedSchedule } from './types/schedule.ts';
import type { TournamentResult } from './types/tournament.ts';
import { buildAcaActionabilityVeto, weighedSolver } from './vetoes.ts';

export interface RankedTournament {
  readonly tournament: TournamentResult;
  /** Null where nothing wins. */
  readonly winnerResult: ProjectionResult | null;
}

/** Finds the conversions that best serve an objective other than the estate. */
export function runPolicyRankedTournament(
  plan: Plan,
  baselineResult: ProjectionResult,
  postProcessed: PostProcessedSchedule | null,
  simulateOptions: SimulateOptions,
  policy: ObjectivePolicy,
): RankedTournament {
  const context = createDecisionContext(plan, simulateOptions, { result: baselineResult });
  const candidates = buildRichCandidates(plan, baselineResult, simulateOptions);
  // The rows keep the candidates that the filters below remove, so the tournament still lists a
  // schedule that could not be ranked.
  const rows = candidates.map(({ evaluation }) => evaluation);
  // Unlike the gate for estate tournaments, this one lets in a schedule that lowers the estate,
  // because the estate is not what decides here.
  const entered = policyRankablePostProcessedSchedule(postProcessed);
  const solver = entered && isFullyPriced(baselineResult, entered.cleanedResult) ? entered : null;
  const standard = livingStandardOf(baselineResult);
  const evaluations = [
    ...candidates
      .filter(({ evaluation }) => evaluation.incompleteComputationYears === undefined)
      .map(({ fullEvaluation }) => fullEvaluation),
    ...(solver ? [solverEvaluation(context, solver)] : []),
  ].filter(({ candidateResult }) => keepsLivingStandard(candidateResult, standard));
  // This has to run before the ranking. The return value is not used, so whatever it adds reaches
  // `rankEvaluations` through the context or the evaluations. The model, seed and path count stand
  // after the spread and therefore override those of the caller.
  if (policy.id === 'max-downside-resilience') {
    attachStochasticMetrics(context, evaluations, {
      ...simulateOptions,
      model: buildLognormalModelConfigForPlan(plan, RETURN_VOLATILITY_PCT),
      seed: DEFAULT_MONTE_CARLO_SEED,
      pathCount: PATH_COUNT,
    });
  }
  // The threshold is in the unit of the objective's metric. The ranking and the `improves` test
  // further down share it, so the veto judges by the same bar as the ranking.
  const minimumImprovement =
    policy.id === 'max-spending-durability' ? HALF_A_YEAR : DEFAULT_MINIMUM_IMPROVEMENT;
  const { winner } = rankEvaluations(evaluations, context, policy, minimumImprovement);

  // Undefined where the solver's schedule did not enter, and the margin is then 0. Otherwise the
  // margin can be negative, since the estate did not decide: a winner that adds 30,000 against the
  // solver's 45,000 gets -15,000.
  const solverDelta = solver?.cleanedValidation.afterTaxEstateDelta;
  const winnerId = winner?.evaluation.candidate.id;
  if (solver && winnerId === SOLVER_ID) {
    const tournament = finalizedTournament({
      policyId: policy.id,
      candidates: rows,
      winnerSource: 'milp',
      winnerConversions: solver.cleanedSchedule.conversions,
      winnerValidation: solver.cleanedValidation,
    });
    return { tournament, winnerResult: solver.cleanedResult };
  }
  // Without a winner the id is undefined, which matches no candidate. A winner without conversions
  // is treated the same way and falls through to the fallback.
  const best = candidates.find(({ evaluation }) => evaluation.id === winnerId);
  if (best && best.conversions.length > 0) {
    const { conversions, validation, result } = contenderOf(context, best.result);
    const tournament = finalizedTournament({
      policyId: policy.id,
      candidates: rows,
      winnerSource: 'candidate',
      winnerCandidateId: best.evaluation.id,
      winnerLabel: best.evaluation.label,
      winnerConversions: conversions,
      winnerValidation: validation,
      marginOverMilpDollars:
        solverDelta === undefined ? 0 : best.evaluation.afterTaxEstateDelta - solverDelta,
    });
    return { tournament, winnerResult: result };
  }
  // Covers every candidate, including those left out of the ranking, and receives the schedule as
  // it came from post-processing, before the gates above.
  const acaVeto = buildAcaActionabilityVeto(
    baselineResult,
    // Candidates are judged by the chosen objective, because a schedule may lower taxes without
    // raising the estate.
    candidates.map(({ evaluation, fullEvaluation, result }) => ({
      id: evaluation.id,
      improves:
        policy.primaryMetric(fullEvaluation, context) > minimumImprovement &&
        keepsLivingStandard(result, standard),
      result,
    })),
    weighedSolver(postProcessed, standard),
  );
  return {
    tournament: fallbackTournament(plan, baselineResult, rows, policy.id, acaVeto),
    winnerResult: null,
  };
}

/**
 * A percentage, so 12 and not 0.12.
 */
const RETURN_VOLATILITY_PCT = 12;
const PATH_COUNT = 200;

/** Money lasts for whole years, so a gain of more than half a year is a gain of at least one. */
const HALF_A_YEAR = 0.5;

/**
 * The winner is recognised by its id alone and the solver is checked first, so no generated
 * candidate may use this id.
 */
const SOLVER_ID = 'milp-cleaned-schedule';

/**
 * Puts the solver's schedule into the form that the ranking compares. Nothing is projected again:
 * the figures come from the validation and result of the cleaned schedule. One that does not raise
 * the estate is marked `neutral` and not `rejected`, as it may still serve the chosen objective.
 */
function solverEvaluation(
  { baselineSummary }: DecisionContext,
  { cleanedSchedule, cleanedValidation: validation, cleanedResult }: PostProcessedSchedule,
): CandidateEvaluation {
  return {
    candidate: {
      id: SOLVER_ID,
      source: 'milp',
      category: 'roth',
      label: "the solver's cleaned schedule",
      explanation: 'Post-processed MILP schedule re-ranked under the selected objective.',
      conversions: cleanedSchedule.conversions,
    },
    baselineSummary,
    candidateSummary: validation.candidate,
    candidateResult: cleanedResult,
    deltas: {
      endingAfterTaxEstate: validation.afterTaxEstateDelta,
      endingNetWorth: validation.endingNetWorthDelta,
      lifetimeTax: validation.lifetimeTaxDelta,
      moneyLastsYears: validation.moneyLastsYearsDelta,
    },
    conversionExecution: null,
    traditionalDepletionYear: null,
    diagnostics: [],
    diagnosticCauses: [],
    recommendationState: calculatedBeneficial(validation) ? 'beneficial' : 'neutral',
  };
}
