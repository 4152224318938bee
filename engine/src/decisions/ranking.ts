/*
 * Orders evaluated candidates under one policy, picks a winner and words a reason for the others.
 * Values and violations are computed once per candidate, before sorting, so the comparisons reuse
 * them. The sort puts eligible rows first, which lets the winner be found as the first row that
 * clears the minimum improvement. The caller's array keeps its order, because the sort works on
 * the mapped copy.
 */
import { compareCodeUnits } from '../foundation/codeUnitOrder.ts';
import { groupedNumber } from '../foundation/groupedNumber.ts';
import type { CandidateEvaluation, DecisionContext } from './evaluateCandidate.ts';
import { maximizeAfterTaxEstate, type ObjectivePolicy } from './objectivePolicies.ts';

export interface RankedEvaluation {
  readonly evaluation: CandidateEvaluation;
  readonly primaryValue: number;
  readonly constraintViolations: readonly string[];
  /**
   * True exactly when `constraintViolations` is empty.
   */
  readonly eligible: boolean;
  /** Null for the winner. */
  readonly lossReason: string | null;
}

export interface Ranking {
  readonly ranked: readonly RankedEvaluation[];
  /** Null if the `primaryValue` of no eligible candidate is above the minimum improvement. */
  readonly winner: RankedEvaluation | null;
}

/** The winner's `primaryValue` must be above this. */
export const DEFAULT_MINIMUM_IMPROVEMENT = 1;

/** Sorts candidates by `policy`, the best first, and says why each one but the winner lost. */
export function rankEvaluations(
  evaluations: readonly CandidateEvaluation[],
  ctx: DecisionContext,
  policy: ObjectivePolicy = maximizeAfterTaxEstate,
  minimumImprovement = DEFAULT_MINIMUM_IMPROVEMENT,
): Ranking {
  const rows = evaluations
    .map((evaluation) => {
      const constraintViolations = [
        ...(evaluation.recommendationState === 'diagnostic'
          ? ['exact-ledger evidence is diagnostic-only']
          : []),
        ...policy.constraintViolations(evaluation, ctx),
      ];
      return {
        evaluation,
        primaryValue: policy.primaryMetric(evaluation, ctx),
        tieBreak: policy.tieBreaker?.(evaluation, ctx) ?? evaluation.deltas.endingAfterTaxEstate,
        constraintViolations,
        eligible: constraintViolations.length === 0,
      };
    })
    .sort(
      (a, b) =>
        Number(b.eligible) - Number(a.eligible) ||
        descending(a.primaryValue, b.primaryValue) ||
        descending(a.tieBreak, b.tieBreak) ||
        compareCodeUnits(a.evaluation.candidate.id, b.evaluation.candidate.id),
    );
  // The rows are already sorted, so the first match is the best one. The comparison is strict:
  // with the default of 1, a gain of exactly 1 does not win.
  const best = rows.find(({ eligible, primaryValue }) => {
    return eligible && primaryValue > minimumImprovement;
  });
  const ranked = rows.map(({ tieBreak: _, ...row }): RankedEvaluation => {
    // Matched by the evaluation object, because `row` is a new object without `tieBreak`.
    if (row.evaluation === best?.evaluation) return { ...row, lossReason: null };
    if (!row.eligible) {
      const violations = row.constraintViolations.join('; ');
      const lossReason = `violates ${policy.label.toLowerCase()} constraints: ${violations}`;
      return { ...row, lossReason };
    }
    // Stays undefined when nobody won, which leads to the text about the current plan instead of a
    // gap.
    const gap = best && groupedNumber(Math.round(best.primaryValue - row.primaryValue));
    const lossReason = gap
      ? `${policy.primaryMetricLabel} trails the winner by ${gap}`
      : `${policy.primaryMetricLabel} does not improve on the current plan`;
    return { ...row, lossReason };
  });
  // Looked up in `ranked` because `best` still carries `tieBreak` and has no `lossReason`.
  return { ranked, winner: ranked.find(({ lossReason }) => lossReason === null) ?? null };
}

/** Compares without subtracting, because the difference of two infinite values is `NaN`. */
const descending = (a: number, b: number): number => Number(b > a) - Number(a > b);
