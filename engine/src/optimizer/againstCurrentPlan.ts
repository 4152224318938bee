import type { DecisionContext } from '../decisions/evaluateCandidate.ts';
import { lastFundedYear } from '../projection/moneyLasts.ts';
import type { ProjectionSummary } from '../projection/summary.ts';
import type { TournamentCandidateRow, TournamentResult } from './types/tournament.ts';

type Deltas = Pick<
  TournamentCandidateRow,
  'afterTaxEstateDelta' | 'lifetimeTaxDelta' | 'moneyLastsYearsDelta'
>;

/**
 * Compares a tournament's schedules with the current plan. The tournament itself compared them with
 * the plan under the new claim ages, which hides what these ages change. If nothing won, the
 * tournament is returned as it is.
 */
export function againstCurrentPlan(
  tournament: TournamentResult,
  { baselineResult: { startYear, endYear }, baselineSummary: current }: DecisionContext,
): TournamentResult {
  const { candidates, winnerValidation } = tournament;
  if (winnerValidation === null) return tournament;
  const { baseline: other } = winnerValidation;
  const lastYearOf = ({ depletionYear }: ProjectionSummary) =>
    lastFundedYear({ startYear, endYear, depletionYear });
  const estate = other.endingAfterTaxEstate - current.endingAfterTaxEstate;
  const tax = other.lifetimeTaxesAndPenalties - current.lifetimeTaxesAndPenalties;
  const years = lastYearOf(other) - lastYearOf(current);
  const compared = <Row extends Deltas>(row: Row): Row => ({
    ...row,
    afterTaxEstateDelta: row.afterTaxEstateDelta + estate,
    lifetimeTaxDelta: row.lifetimeTaxDelta + tax,
    moneyLastsYearsDelta: row.moneyLastsYearsDelta + years,
  });
  return {
    ...tournament,
    candidates: candidates.map(compared),
    winnerValidation: {
      ...compared(winnerValidation),
      baseline: current,
      endingNetWorthDelta: winnerValidation.candidate.endingNetWorth - current.endingNetWorth,
    },
  };
}
