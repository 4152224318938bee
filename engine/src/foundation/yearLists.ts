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
  return yearSpans(years).flatMap(({ first, last }) => {
    if (last - first >= 2) return [`${first} to ${last}`];
    return first === last ? [String(first)] : [String(first), String(last)];
  });
}

/** Years in a row, or a single one. */
export interface YearSpan {
  readonly first: number;
  readonly last: number;
}

/** The spans that the years form, the earliest first. */
export function yearSpans(years: readonly number[]): readonly YearSpan[] {
  const spans: { first: number; last: number }[] = [];
  for (const year of [...new Set(years)].sort((a, b) => a - b)) {
    const span = spans.at(-1);
    if (span && year === span.last + 1) span.last = year;
    else spans.push({ first: year, last: year });
  }
  return spans;
}
