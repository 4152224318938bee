import type { Plan } from '#engine/model/plan.ts';
import { jsonSafePlan } from '#planner-ui/plans/planFile.ts';

/** The text of a plan as the library stores it. */
export function planText(plan: Plan): string {
  return JSON.stringify(jsonSafePlan(plan));
}
