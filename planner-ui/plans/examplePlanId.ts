/** Begins the plan id of the copy of an example on this device. The example's own id follows. */
export const EXAMPLE_PLAN_ID_PREFIX = 'example:';

export function isExamplePlanId(id: string): boolean {
  return id.startsWith(EXAMPLE_PLAN_ID_PREFIX);
}
