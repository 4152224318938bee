import type { Plan } from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';

/**
 * Names the dollars that a plan's amounts are in: "today's" or "2026", before " $" or " dollars".
 */
export function startYearDollarsWord(plan: Plan): string {
  return startsToday(plan) ? "today's" : String(EXAMPLE_FIXED_YEAR);
}

export function startYearDollarsWordCapitalized(plan: Plan): string {
  return startsToday(plan) ? "Today's" : String(EXAMPLE_FIXED_YEAR);
}

/** The time at which a plan starts, for what a value is worth then: "today" or "2026". */
export function startYearAsOfShort(plan: Plan): string {
  return startsToday(plan) ? 'today' : String(EXAMPLE_FIXED_YEAR);
}

/** Examples stay in the year for which they were made. */
function startsToday({ origin }: Plan): boolean {
  return origin !== 'example';
}
