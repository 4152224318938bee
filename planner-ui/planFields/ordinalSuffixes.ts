/** Tells equal titles apart: " (1)", " (2)" … for each that occurs several times, else nothing. */
export function ordinalSuffixes(keys: readonly string[]): readonly string[] {
  const seen = new Map<string, number>();
  return keys.map((key) => {
    const ordinal = (seen.get(key) ?? 0) + 1;
    seen.set(key, ordinal);
    return keys.indexOf(key) === keys.lastIndexOf(key) ? '' : ` (${ordinal})`;
  });
}
