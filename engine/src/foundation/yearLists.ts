/** "Ann", "Ann and Bob", "Ann, Bob, and Cleo" */
export function joinNatural(items: readonly string[]): string {
  const last = items.at(-1) ?? '';
  if (items.length < 3) return items.join(' and ');
  return `${items.slice(0, -1).join(', ')}, and ${last}`;
}

/** Lists every single year: "2030, 2031, and 2032". */
export function formatYearList(years: readonly number[]): string {
  return joinNatural(years.map(String));
}

/** Three years in a row or more become one item: "2030 to 2032, 2035, and 2036". */
export function formatYearRuns(years: readonly number[]): string {
  return joinNatural(yearRunItems(years));
}

/** The items that `formatYearRuns` joins, for callers that join them in another way. */
export function yearRunItems(years: readonly number[]): string[] {
  const runs: { first: number; last: number }[] = [];
  for (const year of [...new Set(years)].sort((a, b) => a - b)) {
    const run = runs.at(-1);
    if (run && year === run.last + 1) run.last = year;
    else runs.push({ first: year, last: year });
  }
  return runs.flatMap(({ first, last }) => {
    if (last - first >= 2) return [`${first} to ${last}`];
    return first === last ? [String(first)] : [String(first), String(last)];
  });
}
