import type { Plan } from '#engine/model/plan.ts';
import { jsonSafePlan } from '#planner-ui/plans/planFile.ts';

/** The plan as the library keeps it. */
export function planText(plan: Plan): string {
  return JSON.stringify(jsonSafePlan(plan));
}
