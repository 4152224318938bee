import { joinNatural, yearRunItems, yearSpans } from '#engine/foundation/yearLists.ts';
import type { PlanProjection } from '#engine/projection/projectPlan.ts';
import { SHORTFALL_FROM } from './resultsFacts.ts';

/** The years that cannot be paid in full, the earliest first. */
export function shortYears({ result }: PlanProjection): readonly number[] {
  return result.years.filter(({ shortfall }) => shortfall > SHORTFALL_FROM).map(({ year }) => year);
}

/** Whether each year from the first shortfall to the plan's end has a shortfall. */
export function isShortToEnd([first, ...others]: readonly number[], endYear: number): boolean {
  return first !== undefined && first + others.length === endYear;
}

/** If the list would be longer, the text has the number of years instead. */
const MOST_ITEMS = 5;

/** Says which years have a shortfall: "in 2027 and 2031", "from 2029 to 2031 and from 2040 on". */
export function shortYearsText(short: readonly number[], endYear: number): string {
  const final = yearSpans(short).at(-1);
  const goesOn = final !== undefined && final.last === endYear && final.first < endYear;
  const passing = goesOn ? short.filter((year) => year < final.first) : short;
  const items = yearRunItems(passing);
  return joinNatural([
    ...(items.length > MOST_ITEMS
      ? [`in ${passing.length} of the years from ${passing[0]} to ${passing.at(-1)}`]
      : withPrepositions(items)),
    ...(goesOn ? [`from ${final.first} on`] : []),
  ]);
}

/** After an "in", the other items need no preposition: "in 2027, 2029 to 2031, and 2034". */
function withPrepositions(items: readonly string[]): readonly string[] {
  const firstSingle = items.findIndex((item) => !item.includes('to'));
  return items.map((item, index) => {
    if (index === firstSingle) return `in ${item}`;
    return firstSingle === -1 || index < firstSingle ? `from ${item}` : item;
  });
}
