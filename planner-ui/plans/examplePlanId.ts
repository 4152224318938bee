/** Device copies of library examples are stored under their example's id, with this before it. */
export const EXAMPLE_PLAN_ID_PREFIX = 'example:';

export function isExamplePlanId(id: string): boolean {
  return id.startsWith(EXAMPLE_PLAN_ID_PREFIX);
}
