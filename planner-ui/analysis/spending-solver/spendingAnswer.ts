import { DEFAULT_RESOLUTION_DOLLARS } from '#engine/decisions/spendingSolver.ts';
import type { Plan } from '#engine/model/plan.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import type { SpendingSolveAnswer } from '#workers/planner/spendingSolve.ts';
import { runSpendingSolve } from '../../plannerWorker/spendingClient.ts';

/** The most that a plan may spend, with the plan that it was found for. */
export interface SpendingAnswer extends SpendingSolveAnswer {
  readonly plan: Plan;
}

export async function findSpendingAnswer(
  plan: Plan,
  startYear: number,
  signal: AbortSignal,
): Promise<SpendingAnswer> {
  const answer = { ...(await runSpendingSolve({ plan, startYear }, signal)), plan };
  found.set(plan, { startYear, answer });
  return answer;
}

const found = new WeakMap<Plan, { readonly startYear: number; readonly answer: SpendingAnswer }>();

/** Returns the answer that was already found for this version of the plan, or null. */
export function spendingAnswerOf(plan: Plan): SpendingAnswer | null {
  const known = found.get(plan);
  return known?.startYear === projectionStartYear(plan, new Date()) ? known.answer : null;
}

/**
 * Returns the highest spending that was found to last in steady markets. Null if none was found. If
 * the plan's own spending lasts, too, and is not much lower, returns that instead. Otherwise a user
 * who adopts the answer might be offered a little more each time, because the search is exact only
 * to `DEFAULT_RESOLUTION_DOLLARS`.
 */
export function mostThatLasts(answer: SpendingAnswer): number | null {
  const { maxBaseAnnual: most, currentBaseAnnual: current } = answer;
  if (most === null) return null;
  return sustainsCurrent(answer) && most - current < DEFAULT_RESOLUTION_DOLLARS ? current : most;
}

/**
 * Whether the plan's own spending lasts. If the search does not tell, compares it with
 * `feasibleBaseAnnual`, because `maxBaseAnnual` can be rounded down to less than an amount that
 * lasts.
 */
function sustainsCurrent(answer: SpendingAnswer): boolean {
  const passed = answer.feasibleBaseAnnual ?? answer.maxBaseAnnual ?? 0;
  return answer.sustainsCurrentBase ?? passed >= Math.round(answer.currentBaseAnnual);
}
