import type { Plan } from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';

/** Whose dollars a plan's amounts are in: stands before " $" and " dollars". */
export function startYearDollarsWord(plan: Plan): string {
  return startsToday(plan) ? "today's" : String(EXAMPLE_FIXED_YEAR);
}

export function startYearDollarsWordCapitalized(plan: Plan): string {
  return startsToday(plan) ? "Today's" : String(EXAMPLE_FIXED_YEAR);
}

/** Stands in brackets after what a value is worth when the plan starts. */
export function startYearAsOfShort(plan: Plan): string {
  return startsToday(plan) ? 'today' : String(EXAMPLE_FIXED_YEAR);
}

/** Examples stay in the year for which they were made. */
function startsToday({ origin }: Plan): boolean {
  return origin !== 'example';
}
