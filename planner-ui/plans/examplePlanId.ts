/** Precedes the example's id in the ids of device copies of library examples. */
export const EXAMPLE_PLAN_ID_PREFIX = 'example:';

export function isExamplePlanId(id: string): boolean {
  return id.startsWith(EXAMPLE_PLAN_ID_PREFIX);
}
