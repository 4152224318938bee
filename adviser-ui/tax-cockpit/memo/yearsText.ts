/** Lists years in order, and consecutive ones as a range: "2026, 2028 to 2031". */
export function yearsText(years: readonly number[]): string {
  const runs: { readonly first: number; readonly last: number }[] = [];
  for (const year of new Set(years.toSorted((a, b) => a - b))) {
    const run = runs.at(-1);
    if (run?.last === year - 1) runs[runs.length - 1] = { ...run, last: year };
    else runs.push({ first: year, last: year });
  }
  return runs.map(({ first, last }) => (first === last ? first : `${first} to ${last}`)).join(', ');
}
