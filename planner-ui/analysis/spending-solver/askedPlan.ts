import type { Plan } from '#engine/model/plan.ts';

/** What every card of the page asks about. */
export interface AskedPlan {
  readonly plan: Plan;
  readonly startYear: number;
}
