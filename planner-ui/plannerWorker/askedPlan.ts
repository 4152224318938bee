import type { Plan } from '#engine/model/plan.ts';

/** A plan, and what else a screen needs to calculate with it. */
export interface AskedPlan {
  readonly plan: Plan;
  /** The year in which its projection begins. */
  readonly startYear: number;
}
