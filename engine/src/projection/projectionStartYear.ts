import type { Plan } from '../model/planSchema.ts';

/**
 * The first year of example plans. It always stays the same, because articles describe the examples
 * in this year.
 */
export const EXAMPLE_FIXED_YEAR = 2026;

/** The year that a plan's projection begins with. */
export function projectionStartYear({ origin }: Pick<Plan, 'origin'>, now: Date): number {
  return origin === 'example' ? EXAMPLE_FIXED_YEAR : now.getFullYear();
}

/** The first year for a comparison of two plans: the current year, unless both are examples. */
export function compareStartYear(
  one: Pick<Plan, 'origin'>,
  other: Pick<Plan, 'origin'>,
  now: Date,
): number {
  return projectionStartYear(one.origin === 'example' ? other : one, now);
}
