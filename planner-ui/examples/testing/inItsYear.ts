import type { Plan } from '#engine/model/plan.ts';

/**
 * Marks the plan as an example that is being explored, so that it starts in the examples' year,
 * whatever year it is today.
 */
export function inItsYear(plan: Plan): Plan {
  return { ...plan, origin: 'example' };
}
