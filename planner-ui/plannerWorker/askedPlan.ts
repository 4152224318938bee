import type { Plan } from '#engine/model/plan.ts';

/** What most calculations in a worker start from. */
export interface AskedPlan {
  readonly plan: Plan;
  /** The year in which its projection begins. */
  readonly startYear: number;
}
