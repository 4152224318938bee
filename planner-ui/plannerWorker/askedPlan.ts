import type { Plan } from '#engine/model/plan.ts';

/** What most questions are asked about. */
export interface AskedPlan {
  readonly plan: Plan;
  /** The year in which its projection begins. */
  readonly startYear: number;
}
