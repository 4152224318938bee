import { formatYearList } from '#engine/foundation/yearLists.ts';
import type { Plan } from '#engine/model/plan.ts';
import type { TrimmedTournament } from '#engine/optimizer/types/answer.ts';
import type { ExactLedgerValidation } from '#engine/optimizer/types/schedule.ts';
import type { TournamentCandidateRow } from '#engine/optimizer/types/tournament.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { acaVetoYears } from './acaTexts.ts';
import { retirementActionReadinessVetoExplanation } from './promotionTexts.ts';

type Candidate = Pick<TournamentCandidateRow, 'id' | 'afterTaxEstateDelta'>;

/** The id of the solver's schedule, where it is listed with the candidates. */
export const MILP_CANDIDATE_ID = 'milp-cleaned-schedule';

const MINIMUM_GAIN_DOLLARS = 1;

/**
 * Says why a candidate was not chosen, or that it was. If several reasons apply, only the first one
 * is given.
 */
export function lossReasonForCandidate(
  tournament: TrimmedTournament,
  candidate: Candidate,
): string {
  const {
    winnerSource,
    retirementActionReadinessVeto: veto,
    acaActionabilityVeto: acaVeto,
    retirementActionPromotion,
  } = tournament;
  if (winningCandidateId(tournament) === candidate.id) {
    return 'Selected winner on the full year-by-year projection.';
  }
  const isVetoed =
    veto?.vetoedCandidateId === candidate.id ||
    (veto?.vetoedWinnerSource === 'milp' && candidate.id === MILP_CANDIDATE_ID);
  if (veto && isVetoed) {
    return retirementActionReadinessVetoExplanation(veto, retirementActionPromotion);
  }
  if (candidate.afterTaxEstateDelta <= MINIMUM_GAIN_DOLLARS) {
    return 'Did not improve after-tax estate over the current plan.';
  }
  if (acaVeto?.vetoedCandidateIds.includes(candidate.id)) {
    const years = acaVetoYears(acaVeto);
    const span = years.length > 1 ? 'those years' : 'that year';
    return `Not presented as actionable: the projection's ACA evidence for ${formatYearList(years)} could not be priced, so this estate delta omits the ACA effect in ${span}.`;
  }
  const trailing = candidateTrailingEstateAmount(tournament, candidate);
  if (trailing !== null) {
    return veto
      ? `Trailed the calculated winner by ${fmtMoney(trailing)}; that winner was withheld pending account allocation.`
      : `Trailed the selected recommendation by ${fmtMoney(trailing)}.`;
  }
  if (veto) {
    return 'Not selected under the active objective and guardrails; the calculated winner was withheld pending account allocation.';
  }
  if (winnerSource === 'incumbent') {
    return 'The current conversion strategy remained the top-ranked result found.';
  }
  return winnerSource === 'none'
    ? 'No candidate cleared the recommendation threshold.'
    : 'Not selected under the active objective and guardrails.';
}

/**
 * The id of the candidate that won. If its schedule was promoted, `winnerCandidateId` names the
 * promoted schedule instead, so the candidate's id is read from the promoted conversions.
 */
export function winningCandidateId({
  winnerCandidateId,
  retirementActionPromotion: promotion,
}: Pick<TrimmedTournament, 'winnerCandidateId' | 'retirementActionPromotion'>): string | null {
  if (promotion === null || !('planPatch' in promotion)) return winnerCandidateId;
  const { strategies } = promotion.planPatch as Pick<Plan, 'strategies'>;
  // The plan's own actions come before the promoted ones.
  return strategies.retirementActions.at(-1)?.provenance.sourceId ?? winnerCandidateId;
}

/** The figures of the new schedule that is recommended or withheld. Null if there is none. */
export function judgedValidation({
  winnerValidation,
  retirementActionReadinessVeto: veto,
}: Pick<
  TrimmedTournament,
  'winnerValidation' | 'retirementActionReadinessVeto'
>): ExactLedgerValidation | null {
  return winnerValidation ?? veto?.vetoedValidation ?? null;
}

/**
 * How much smaller a candidate's estate is than that of the new schedule that is recommended or
 * withheld. If there is none, compares with the best candidate or the current plan. Null if the
 * estate is not smaller.
 */
export function candidateTrailingEstateAmount(
  tournament: TrimmedTournament,
  { afterTaxEstateDelta }: Pick<Candidate, 'afterTaxEstateDelta'>,
): number | null {
  const benchmark = tournamentEstateBenchmark(tournament);
  return benchmark > afterTaxEstateDelta ? benchmark - afterTaxEstateDelta : null;
}

export function tournamentEstateBenchmark(tournament: TrimmedTournament): number {
  return (
    judgedValidation(tournament)?.afterTaxEstateDelta ??
    Math.max(0, ...tournament.candidates.map((candidate) => candidate.afterTaxEstateDelta))
  );
}
