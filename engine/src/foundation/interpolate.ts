/**
 * Interpolates linearly between points, which must be sorted by `at`. Beyond the first and the last
 * point, their values apply. Returns 0 if there are no points.
 */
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
