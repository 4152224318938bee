import type { Plan } from '#engine/model/plan.ts';

/** An example's plan as one that is explored: it starts in the examples' year, whatever today's is. */
export function inItsYear(plan: Plan): Plan {
  return { ...plan, origin: 'example' };
}
