/*
 * Translates the optimizer's result into the evidence shown in reports. The tournament supplies
 * the winner, the validation and a row per candidate, each with the reason why it lost or won; the
 * search for claim ages is added if there was one. A readiness veto runs through all of it: it
 * changes the state, the label and the source, and can add a row for the solver's schedule.
 */
import { objectivePolicies } from '#engine/decisions/objectivePolicies.ts';
import type { Person } from '#engine/model/plan.ts';
import type {
  ClaimAgeSearch,
  OptimizeResult,
  TrimmedTournament,
} from '#engine/optimizer/types/answer.ts';
import type { ExactLedgerValidation } from '#engine/optimizer/types/schedule.ts';
import type {
  CandidateEvidence,
  ClaimAgeEvidence,
  ReportEvidence,
  ValidationEvidence,
} from '#report-model/reportBlocks.ts';
import {
  judgedValidation,
  lossReasonForCandidate,
  MILP_CANDIDATE_ID,
} from '../explain/lossReasons.ts';
import {
  promotedWinnerLabelSuffix,
  retirementActionReadinessVetoExplanation,
} from '../explain/promotionTexts.ts';

/** The optimizer's result in the form that reports contain. */
export function reportEvidenceFromOptimizeResult(
  { tournament, claimAge }: Pick<OptimizeResult, 'tournament' | 'claimAge'>,
  people: readonly Pick<Person, 'id' | 'name'>[] = [],
): ReportEvidence {
  const { policyId, winnerSource, retirementActionReadinessVeto: veto } = tournament;
  const validation = judgedValidation(tournament);
  // A veto outranks the validation: a withheld winner is not reported as beneficial, whatever its
  // figures say. Without a veto and a validation, the state is neutral if the current plan won,
  // and none otherwise.
  return {
    objectiveId: policyId,
    objectiveLabel: objectivePolicies[policyId].label,
    recommendationState: veto
      ? 'identityIncomplete'
      : (validation?.recommendationState ?? (winnerSource === 'incumbent' ? 'neutral' : 'none')),
    winnerLabel: winnerLabelOf(tournament),
    winnerSource: veto?.vetoedWinnerSource ?? winnerSource,
    validation: validationEvidence(validation),
    candidates: candidateRows(tournament),
    claimAge: claimAge && claimAgeEvidence(claimAge, people),
  };
}

const SOLVER_SCHEDULE = "the solver's cleaned schedule";
const WITHHELD = ' (withheld pending account allocation)';

/**
 * Used only if the tournament gives the winner no label of its own. A candidate is expected to
 * bring one, so there is no better text for it here.
 */
const LABEL_BY_SOURCE: Readonly<Record<TrimmedTournament['winnerSource'], string>> = {
  candidate: 'none',
  milp: SOLVER_SCHEDULE,
  incumbent: 'current plan strategy',
  none: 'none',
};

/**
 * Names the winner, or the one that would have won. A withheld winner gets its suffix and never
 * the one for a promotion.
 */
function winnerLabelOf({
  winnerLabel,
  winnerSource,
  retirementActionReadinessVeto: veto,
  retirementActionPromotion,
}: TrimmedTournament): string {
  if (veto) {
    const { vetoedCandidateLabel, vetoedWinnerSource } = veto;
    const source = vetoedWinnerSource === 'milp' ? SOLVER_SCHEDULE : 'calculated policy winner';
    return (vetoedCandidateLabel ?? source) + WITHHELD;
  }
  // A label from the tournament goes before the general one for its source.
  const label = winnerLabel ?? LABEL_BY_SOURCE[winnerSource];
  return label + promotedWinnerLabelSuffix(retirementActionPromotion);
}

/**
 * Null stays null, which means that there was nothing to validate. The estates are taken out of
 * the nested results, and the other fields are copied under the same names.
 */
export function validationEvidence(
  validation: ExactLedgerValidation | null,
): ValidationEvidence | null {
  return (
    validation && {
      baselineAfterTaxEstate: validation.baseline.endingAfterTaxEstate,
      candidateAfterTaxEstate: validation.candidate.endingAfterTaxEstate,
      afterTaxEstateDelta: validation.afterTaxEstateDelta,
      endingNetWorthDelta: validation.endingNetWorthDelta,
      lifetimeTaxDelta: validation.lifetimeTaxDelta,
      moneyLastsYearsDelta: validation.moneyLastsYearsDelta,
      requestedConversionTotal: validation.requestedConversionTotal,
      executedConversionTotal: validation.executedConversionTotal,
      executedConversionRatio: validation.executedConversionRatio,
      firstMateriallyUnexecutedYear: validation.firstMateriallyUnexecutedYear,
      traditionalDepletionYear: validation.traditionalDepletionYear,
      recommendationState: validation.recommendationState,
    }
  );
}

/**
 * Keeps the order of the tournament's candidates. If the solver's schedule was withheld, it is
 * added at the end, so that the report can still explain what became of it.
 */
function candidateRows(tournament: TrimmedTournament): CandidateEvidence[] {
  const { retirementActionReadinessVeto: veto, retirementActionPromotion } = tournament;
  const rows = tournament.candidates.map((candidate) => ({
    candidateId: candidate.id,
    label: candidate.label,
    afterTaxEstateDelta: candidate.afterTaxEstateDelta,
    lifetimeTaxDelta: candidate.lifetimeTaxDelta,
    moneyLastsYearsDelta: candidate.moneyLastsYearsDelta,
    lossReason: lossReasonForCandidate(tournament, candidate),
  }));
  // If the solver's schedule already has a row among the candidates, a second one would show it
  // twice.
  const isSolverMissing =
    veto?.vetoedWinnerSource === 'milp' &&
    !rows.some(({ candidateId }) => candidateId === MILP_CANDIDATE_ID);
  // Past this line `veto` is certain to be set, which TypeScript derives from the constant above.
  if (!isSolverMissing) return rows;
  const { afterTaxEstateDelta, lifetimeTaxDelta, moneyLastsYearsDelta } = veto.vetoedValidation;
  // The figures come from the validation of the withheld schedule, as there is no candidate to
  // take them from. The reason is the explanation of the veto, not a comparison with a winner.
  const solver = {
    candidateId: MILP_CANDIDATE_ID,
    label: veto.vetoedCandidateLabel ?? SOLVER_SCHEDULE,
    afterTaxEstateDelta,
    lifetimeTaxDelta,
    moneyLastsYearsDelta,
    lossReason: retirementActionReadinessVetoExplanation(veto, retirementActionPromotion),
  };
  return [...rows, solver];
}

/**
 * Copies the nested lists and ages, so that the report does not share them with the search. A
 * person who is not in `people` is named by id; with the default empty list, that applies to
 * everyone.
 */
function claimAgeEvidence(
  search: ClaimAgeSearch,
  people: readonly Pick<Person, 'id' | 'name'>[],
): ClaimAgeEvidence {
  return {
    outcome: search.outcome,
    unpricedAca: search.unpricedAca.map(({ year, reasons }) => ({ year, reasons: [...reasons] })),
    alreadyClaimed: search.alreadyClaimed.map(({ personId, claimAge, claimYear }) => ({
      personId,
      name: people.find(({ id }) => id === personId)?.name ?? personId,
      claimAge: { ...claimAge },
      claimYear,
    })),
    combinationsEvaluated: search.combinationsEvaluated,
    winningClaimLabel: search.winningClaimLabel,
    jointExactEstate: search.jointExactEstate,
    currentClaimExactEstate: search.currentClaimExactEstate,
    claimChangeEstateGain: search.claimChangeEstateGain,
    estateYear: search.estateYear,
  };
}
