import { planForCandidate, type YearConversion } from '../../decisions/candidate.ts';
import { executedConversions } from '../../decisions/conversionExecution.ts';
import type { CandidateEvaluation } from '../../decisions/evaluateCandidate.ts';
import { addAmount } from '../../foundation/addAmount.ts';
import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import { same } from '../../foundation/plainData.ts';
import type { Plan } from '../../model/planSchema.ts';
import type { RothConversionRequest } from '../../model/retirementActions.ts';
import { yearsConvertedByName } from '../../model/strategies.ts';
import { hasNonActionableAca } from '../nonActionableAca.ts';
import type { AllocatedCandidateBinding } from '../types/promotion.ts';
import type { RetirementActionReadinessVeto } from '../types/vetoes.ts';
import { compareOptimizerExactLedgerResults } from './resultComparison.ts';

export interface AllocatedCandidate {
  readonly plan: Plan;
  readonly readinessVeto: RetirementActionReadinessVeto;
  readonly allocatedEvaluation: CandidateEvaluation;
}

/**
 * Proves that a candidate's named conversions are the winner's: they name the winner as their
 * source, both projections converted the same amounts to the cent, and the two have the same
 * `LedgerSnapshot`. Null if any of this is not so, or if a premium tax credit cannot be calculated.
 */
export function compareOptimizerAllocatedCandidate({
  plan,
  readinessVeto,
  allocatedEvaluation,
}: AllocatedCandidate): AllocatedCandidateBinding | null {
  const { vetoedCandidateId, vetoedConversions, vetoedResult } = readinessVeto;
  const { candidate, candidateResult, recommendationState } = allocatedEvaluation;
  // In any state but `diagnostic`, each requested conversion was carried out in full.
  if (recommendationState === 'diagnostic' || hasNonActionableAca(vetoedResult)) return null;
  const requests = namedConversionsOf(allocatedEvaluation, plan);
  const isOfWinner = requests.every(({ provenance }) => provenance.sourceId === vetoedCandidateId);
  if (requests.length === 0 || !isOfWinner) return null;

  const preserved = yearsConvertedByName(plan.strategies);
  const requested = yearTotals(requests);
  const isSameSchedule = [
    vetoedConversions,
    executedConversions(vetoedResult),
    executedConversions(candidateResult),
  ].every((schedule) =>
    same(
      schedule.filter(({ year }) => !preserved.has(year)),
      requested,
    ),
  );
  const comparison =
    isSameSchedule && compareOptimizerExactLedgerResults(vetoedResult, candidateResult, plan);
  if (!comparison) return null;
  return {
    winnerSource: readinessVeto.vetoedWinnerSource,
    winnerCandidateId: vetoedCandidateId,
    winnerCandidateLabel: readinessVeto.vetoedCandidateLabel,
    winnerConversions: vetoedConversions,
    allocatedCandidateId: candidate.id,
    allocatedActionIds: requests.map(({ actionId }) => actionId).sort(compareCodeUnits),
    exactLedgerComparison: comparison,
  };
}

function namedConversionsOf(
  { candidate }: CandidateEvaluation,
  plan: Plan,
): RothConversionRequest[] {
  const readiness = candidate.retirementActionReadiness;
  const changed = planForCandidate(plan, candidate);
  if (readiness?.state !== 'identityComplete' || !changed.ok) return [];
  return changed.plan.strategies.retirementActions
    .filter((action) => action.kind === 'rothConversion')
    .filter(({ actionId }) => readiness.actionRequestIds.includes(actionId));
}

/** The total of each year. The years are in order, because the requests are. */
function yearTotals(requests: readonly RothConversionRequest[]): YearConversion[] {
  const cents = new Map<number, number>();
  for (const { year, requestedAmount } of requests) addAmount(cents, year, requestedAmount);
  return Array.from(cents, ([year, total]) => ({ year, amount: total / 100 }));
}
