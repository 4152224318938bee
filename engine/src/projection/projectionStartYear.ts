import type { Plan } from '../model/planSchema.ts';

/** Examples stay in the year that their articles speak of. */
export const EXAMPLE_FIXED_YEAR = 2026;

/** The year that a plan's projection begins with. */
export function projectionStartYear({ origin }: Pick<Plan, 'origin'>, now: Date): number {
  return origin === 'example' ? EXAMPLE_FIXED_YEAR : now.getFullYear();
}

/** The year from which two plans are held against each other: today's, save for two examples. */
export function compareStartYear(
  one: Pick<Plan, 'origin'>,
  other: Pick<Plan, 'origin'>,
  now: Date,
): number {
  return projectionStartYear(one.origin === 'example' ? other : one, now);
}
