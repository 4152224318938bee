import type { Plan } from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';

/**
 * Says in which year's dollars a plan's amounts are: "today's" or "2026", for texts such as
 * "today's dollars".
 */
export function startYearDollarsWord(plan: Plan): string {
  return startsToday(plan) ? "today's" : String(EXAMPLE_FIXED_YEAR);
}

export function startYearDollarsWordCapitalized(plan: Plan): string {
  return startsToday(plan) ? "Today's" : String(EXAMPLE_FIXED_YEAR);
}

/** When a plan starts, for texts such as "Balances as of today": "today" or "2026". */
export function startYearAsOfShort(plan: Plan): string {
  return startsToday(plan) ? 'today' : String(EXAMPLE_FIXED_YEAR);
}

/** Examples stay in the year for which they were made. */
function startsToday({ origin }: Plan): boolean {
  return origin !== 'example';
}
