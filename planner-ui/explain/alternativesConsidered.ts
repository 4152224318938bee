import type { TrimmedTournament } from '#engine/optimizer/types/answer.ts';
import type { TournamentCandidateRow } from '#engine/optimizer/types/tournament.ts';
import { MILP_CANDIDATE_ID, winningCandidateId } from './lossReasons.ts';
import { RETIREMENT_ACTION_READINESS_VETO_ROW_NOTE } from './promotionTexts.ts';

/** A row in the list of what the optimizer compared, the recommendation included. */
export interface Alternative {
  readonly id: string;
  readonly label: string;
  readonly isWinner: boolean;
  /** Reasons why the optimizer does not recommend the alternative, however good its figures are. */
  readonly notes: readonly string[];
  /**
   * The converted amount, and the differences from the current plan. Null for the current plan
   * itself.
   */
  readonly figures: Pick<
    TournamentCandidateRow,
    'executedConversionTotal' | 'afterTaxEstateDelta' | 'lifetimeTaxDelta' | 'moneyLastsYearsDelta'
  > | null;
}

const ACA_VETO_ROW_NOTE = 'held back: a marketplace credit has no price';

/**
 * The current plan, all candidates, and the solver's schedule if it won or would have won but was
 * withheld.
 */
export function alternativesConsidered(tournament: TrimmedTournament): readonly Alternative[] {
  const {
    winnerSource,
    winnerValidation,
    acaActionabilityVeto: acaVeto,
    retirementActionReadinessVeto: veto,
  } = tournament;
  const isSolverWithheld = veto?.vetoedWinnerSource === 'milp';
  const solverFigures =
    winnerSource === 'milp' ? winnerValidation : isSolverWithheld ? veto.vetoedValidation : null;
  const withheldNote = (isWithheld: boolean) =>
    isWithheld ? [RETIREMENT_ACTION_READINESS_VETO_ROW_NOTE] : [];
  const winnerId = winningCandidateId(tournament);
  return [
    {
      id: 'current-plan',
      label: 'Your current plan (baseline)',
      isWinner: winnerSource === 'incumbent' && veto === null,
      notes: [],
      figures: null,
    },
    ...(solverFigures
      ? [
          {
            id: MILP_CANDIDATE_ID,
            label: "Solver's schedule (post-processed)",
            isWinner: winnerSource === 'milp',
            notes: withheldNote(winnerSource !== 'milp'),
            figures: solverFigures,
          },
        ]
      : []),
    ...rankedCandidates(tournament).map((candidate) => ({
      id: candidate.id,
      label: candidate.label,
      isWinner: candidate.id === winnerId,
      notes: [
        ...(acaVeto?.vetoedCandidateIds.includes(candidate.id) ? [ACA_VETO_ROW_NOTE] : []),
        ...withheldNote(candidate.id === veto?.vetoedCandidateId),
      ],
      figures: candidate,
    })),
  ];
}

export const isRankedByEstate = ({ policyId }: TrimmedTournament): boolean =>
  policyId === 'max-after-tax-estate';

function rankedCandidates(tournament: TrimmedTournament): readonly TournamentCandidateRow[] {
  const { candidates } = tournament;
  return isRankedByEstate(tournament) ? candidates.toSorted(byEstate) : candidates;
}

const byEstate = (a: TournamentCandidateRow, b: TournamentCandidateRow): number =>
  b.afterTaxEstateDelta - a.afterTaxEstateDelta;

/**
 * The winner's lead in after-tax estate over the next best candidate. Candidates whose money runs
 * out sooner than in the current plan do not count. Null if there is no lead, or if the candidates
 * are not ranked by estate.
 */
export function marginOverRunnerUp(tournament: TrimmedTournament): number | null {
  const { candidates, winnerSource, winnerValidation } = tournament;
  if (winnerSource === 'none' || !isRankedByEstate(tournament)) return null;
  const winnerId = winningCandidateId(tournament);
  const [runnerUp] = candidates
    .filter(({ id, moneyLastsYearsDelta }) => id !== winnerId && moneyLastsYearsDelta >= 0)
    .sort(byEstate);
  if (runnerUp === undefined) return null;
  const winnerDelta =
    winnerSource === 'incumbent' ? 0 : (winnerValidation?.afterTaxEstateDelta ?? 0);
  const margin = winnerDelta - runnerUp.afterTaxEstateDelta;
  return margin > 0 ? margin : null;
}
