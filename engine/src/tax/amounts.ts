/** Half a cent, the most by which rounding to cents changes a figure. */
const SAME_AMOUNT_TOLERANCE = 0.005;

export function isSameAmount(one: number, other: number): boolean {
  return Math.abs(one - other) < SAME_AMOUNT_TOLERANCE;
}

export function isNonNegativeNumber(value: number): boolean {
  return Number.isFinite(value) && value >= 0;
}
