import type { DecisionContext } from '../decisions/evaluateCandidate.ts';
import { DECISION_NEUTRAL_TOLERANCE_DOLLARS } from '../projection/constants.ts';
import { DEFAULT_MAX_SIMULATIONS } from './constants.ts';
import { type Contender, contenderOf, estateDeltaOf, refineContender } from './contender.ts';
import { byEstate, type EstateField, estateField } from './estateField.ts';
import { fillStrategyOf } from './exploratoryCandidate.ts';
import { fallbackTournament, finalizedTournament } from './fallbackTournament.ts';
import { calculatedBeneficial } from './ledgerValidation.ts';
import { keepsLivingStandard, livingStandardOf } from './livingStandard.ts';
import { type PromotedWinner, promoteVetoedWinner } from './promotion/promoteWinner.ts';
import { withoutAggregateConversions } from './solver/optimizerInput.ts';
import type { PostProcessedSchedule } from './types/schedule.ts';
import type {
  RichCandidate,
  TournamentCandidateRow,
  TournamentOptions,
  TournamentResult,
} from './types/tournament.ts';
import type { RetirementActionReadinessVeto } from './types/vetoes.ts';
import { buildAcaActionabilityVeto, readinessVetoFor, weighedSolver } from './vetoes.ts';
import { withoutTinyConversions } from './withoutTinyConversions.ts';

const POLICY_ID = 'max-after-tax-estate';

/**
 * Finds the conversions that leave the largest estate after tax, and names their accounts if
 * possible.
 */
export function runEstateTournament(
  context: DecisionContext,
  postProcessed: PostProcessedSchedule | null,
  options: TournamentOptions,
): TournamentResult {
  const field = estateField(context, postProcessed, options);
  const { search = false } = options;
  const maxSimulations = search ? Math.min(search.maxSimulations, DEFAULT_MAX_SIMULATIONS) : 0;
  const [best] = field.eligible;
  if (best && best.conversions.length > 0) {
    const leader = { ...contenderOf(context, best.result), candidate: best };
    if (calculatedBeneficial(leader.validation) && estateDeltaOf(leader) > field.gainToBeat) {
      return candidateWins(context, field, leader, maxSimulations);
    }
  }
  return field.solver
    ? solverWins(context, field, field.solver, maxSimulations)
    : nothingWins(context, field, postProcessed);
}

interface Leader extends Contender {
  readonly candidate: RichCandidate;
}

function candidateWins(
  context: DecisionContext,
  field: EstateField,
  best: Leader,
  maxSimulations: number,
): TournamentResult {
  const { plan, baselineResult } = context;
  const { solver, gainToBeat, searched } = field;
  const { winner: found, simulationCount } = refinedLeader(context, field, best, maxSimulations);
  const winner = { ...found, ...withoutTinyConversions(context, found) };
  const isRefined = found !== best;
  const rows = field.candidates.map((candidate) =>
    isRefined && candidate === winner.candidate ? refinedRow(winner) : candidate.evaluation,
  );
  const search = {
    searchRefined: isRefined || winner.candidate === searched,
    searchSimulations: field.simulationCount + simulationCount,
  };

  const { id, label } = winner.candidate.evaluation;
  const veto = vetoOf(winner.candidate.evaluation, winner);
  const promoted = promotedWinner(context, veto, gainToBeat);
  const promotion = promoted?.promotion ?? null;
  const published = promoted ? promoted.published : { ...winner, candidateId: id, label };
  if (published === null) {
    return fallbackTournament(plan, baselineResult, rows, POLICY_ID, null, veto, search, promotion);
  }
  const { candidateId, conversions, validation } = published;
  return finalizedTournament({
    policyId: POLICY_ID,
    candidates: rows,
    winnerSource: 'candidate',
    winnerCandidateId: candidateId,
    winnerLabel: published.label,
    winnerConversions: conversions,
    winnerValidation: validation,
    marginOverMilpDollars: solver ? validation.afterTaxEstateDelta - estateDeltaOf(solver) : 0,
    ...search,
    retirementActionPromotion: promotion,
  });
}

/** Tries to improve the best candidates by changing single years that they may fill. */
function refinedLeader(
  context: DecisionContext,
  { eligible, standard, searched }: EstateField,
  best: Leader,
  maxSimulations: number,
): { readonly winner: Leader; readonly simulationCount: number } {
  let winner = best;
  let simulationCount = 0;
  // If a wide search has entered a schedule, only the best candidate is refined, otherwise the two
  // best.
  const seeds = eligible
    .slice(0, searched ? 1 : 2)
    .filter(({ conversions }) => conversions.length > 0);
  for (const candidate of maxSimulations > 0 ? seeds : []) {
    const lastYear = fillStrategyOf(candidate.fullEvaluation.candidate)?.endYear;
    const bounds = { maxSimulations, standard, lastYear };
    const refinement = refineContender(context, candidate.result, bounds);
    simulationCount += refinement.simulationCount;
    const { refined } = refinement;
    if (refined && estateDeltaOf(refined) > estateDeltaOf(winner)) {
      winner = { ...refined, candidate };
    }
  }
  return { winner, simulationCount };
}

const promotedWinner = (
  { plan, baselineResult, simulateOptions }: DecisionContext,
  veto: RetirementActionReadinessVeto | null,
  gainToBeat: number,
): PromotedWinner | null =>
  veto && promoteVetoedWinner(plan, baselineResult, simulateOptions, veto, gainToBeat);

const vetoOf = (
  { id, label }: TournamentCandidateRow,
  { conversions, validation, result }: Contender,
): RetirementActionReadinessVeto | null =>
  readinessVetoFor('candidate', id, label, conversions, validation, result);

function refinedRow({ candidate, validation }: Leader): TournamentCandidateRow {
  return {
    ...candidate.evaluation,
    executedConversionTotal: validation.executedConversionTotal,
    afterTaxEstateDelta: validation.afterTaxEstateDelta,
    lifetimeTaxDelta: validation.lifetimeTaxDelta,
    moneyLastsYearsDelta: validation.moneyLastsYearsDelta,
  };
}

/**
 * The result if the solver's schedule is the best. It names no accounts, so nobody can carry it
 * out: it is shown, and the plan stays as it is.
 */
function solverWins(
  context: DecisionContext,
  { candidates, standard, simulationCount }: EstateField,
  solver: Contender,
  maxSimulations: number,
): TournamentResult {
  const { plan, baselineResult } = context;
  const refinement =
    maxSimulations > 0
      ? refineContender(context, solver.result, { maxSimulations, standard })
      : null;
  const refined = refinement?.refined ?? null;
  const isRefined = refined !== null && estateDeltaOf(refined) > estateDeltaOf(solver);
  const { conversions, validation, result } = isRefined ? refined : solver;
  const veto = readinessVetoFor('milp', null, null, conversions, validation, result);
  const search = {
    searchRefined: isRefined,
    searchSimulations: simulationCount + (refinement?.simulationCount ?? 0),
  };
  const rows = candidates.map(({ evaluation }) => evaluation);
  const promoted = promotedWinner(context, veto, Number.NEGATIVE_INFINITY);
  return fallbackTournament(
    plan,
    baselineResult,
    rows,
    POLICY_ID,
    null,
    veto,
    search,
    promoted?.promotion,
  );
}

/** Reports why nothing wins: something could not be fully priced, or no schedule gains. */
function nothingWins(
  context: DecisionContext,
  { candidates, isNoneBetter, simulationCount }: EstateField,
  postProcessed: PostProcessedSchedule | null,
): TournamentResult {
  const { plan, baselineResult } = context;
  const planned = livingStandardOf(baselineResult);
  const improves = ({ evaluation, result }: RichCandidate) =>
    evaluation.afterTaxEstateDelta > DECISION_NEUTRAL_TOLERANCE_DOLLARS &&
    keepsLivingStandard(result, planned);
  const acaVeto = buildAcaActionabilityVeto(
    baselineResult,
    candidates.map((candidate) => ({
      id: candidate.evaluation.id,
      improves: improves(candidate),
      result: candidate.result,
    })),
    weighedSolver(postProcessed, planned),
  );

  const [informational] = candidates
    .filter(
      (candidate) =>
        candidate.evaluation.incompleteComputationYears !== undefined &&
        candidate.conversions.length > 0 &&
        improves(candidate),
    )
    .sort(byEstate);
  const veto = informational
    ? vetoOf(informational.evaluation, contenderOf(context, informational.result))
    : null;
  const promoted = promotedWinner(context, veto, Number.POSITIVE_INFINITY);
  return fallbackTournament(
    isNoneBetter ? withoutAggregateConversions(plan) : plan,
    baselineResult,
    candidates.map(({ evaluation }) => evaluation),
    POLICY_ID,
    acaVeto,
    veto,
    { searchRefined: false, searchSimulations: simulationCount },
    promoted?.promotion,
  );
}
