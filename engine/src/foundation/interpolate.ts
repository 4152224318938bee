/** Linear between points in rising order of their first figures, level beyond them, and 0 for none. */
export function interpolate(points: readonly (readonly [at: number, value: number])[], at: number) {
  const next = points.findIndex(([place]) => place >= at);
  const after = points[next] ?? points.at(-1);
  const before = next > 0 ? points[next - 1] : undefined;
  if (after === undefined) return 0;
  if (before === undefined) return after[1];
  const [from, low] = before;
  const [to, high] = after;
  return low + (high - low) * ((at - from) / (to - from));
}
