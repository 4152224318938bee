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

/** The answer for this very plan, where somebody has looked for it. Null: nobody has, or there is none. */
export function spendingAnswerOf(plan: Plan): SpendingAnswer | null {
  const known = found.get(plan);
  return known?.startYear === projectionStartYear(plan, new Date()) ? known.answer : null;
}

/**
 * The most that lasts in steady markets, or the plan's own amount where hardly more would: the search
 * ends that close to the limit, and where exactly depends on the amount it began with.
 */
export function mostThatLasts(answer: SpendingAnswer): number | null {
  const { maxBaseAnnual: most, currentBaseAnnual: current } = answer;
  if (most === null) return null;
  return sustainsCurrent(answer) && most - current < DEFAULT_RESOLUTION_DOLLARS ? current : most;
}

/** The amount that is told may be up to a hundred below one that lasts, such as the present one. */
function sustainsCurrent(answer: SpendingAnswer): boolean {
  const passed = answer.feasibleBaseAnnual ?? answer.maxBaseAnnual ?? 0;
  return answer.sustainsCurrentBase ?? passed >= Math.round(answer.currentBaseAnnual);
}
