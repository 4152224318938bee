import type { DecisionContext } from '../decisions/evaluateCandidate.ts';
import { lastFundedYear } from '../projection/moneyLasts.ts';
import type { ProjectionSummary } from '../projection/summary.ts';
import type { TournamentCandidateRow, TournamentResult } from './types/tournament.ts';

type Deltas = Pick<
  TournamentCandidateRow,
  'afterTaxEstateDelta' | 'lifetimeTaxDelta' | 'moneyLastsYearsDelta'
>;

/**
 * Compares a tournament's schedules with the plan as it is. Schedules for other claim ages were
 * compared with a plan that has these claim ages, which leaves out what the claim ages themselves
 * change. Without a winner, the tournament stays unchanged.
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
