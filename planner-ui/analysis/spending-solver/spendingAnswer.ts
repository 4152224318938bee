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
