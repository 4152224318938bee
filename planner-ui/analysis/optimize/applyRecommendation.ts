import type { YearConversion } from '#engine/decisions/candidate.ts';
import type { Plan } from '#engine/model/plan.ts';
import type { ClaimAgeSearch } from '#engine/optimizer/types/answer.ts';

interface Recommendation {
  /** The search for other claim ages. Null if there was none. */
  readonly claimAge: Pick<ClaimAgeSearch, 'winningClaimPatch'> | null;
  readonly conversions: readonly YearConversion[];
  /** Whether the amounts stay the optimizer's, or become the household's own to change. */
  readonly mode: 'optimized' | 'manual';
  readonly nowIso?: string;
}

/**
 * Changes the copy of the plan that it receives. If `conversions` is empty, the plan keeps its own.
 */
export function applyOptimizeRecommendation(
  copy: Plan,
  { claimAge, conversions, mode, nowIso = new Date().toISOString() }: Recommendation,
): void {
  if (claimAge?.winningClaimPatch) copy.incomes = [...claimAge.winningClaimPatch.incomes];
  if (conversions.length === 0) return;
  const schedule = { conversions: [...conversions] };
  copy.strategies.rothConversion =
    mode === 'manual' ? { mode, ...schedule } : { mode, ...schedule, optimizedAtIso: nowIso };
}

export function planWithWinningClaim(plan: Plan, claimAge: Recommendation['claimAge']): Plan {
  const incomes = claimAge?.winningClaimPatch?.incomes;
  return incomes ? { ...plan, incomes: [...incomes] } : plan;
}
