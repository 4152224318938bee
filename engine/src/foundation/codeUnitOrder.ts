/**
 * Compares ids or keys by their UTF-16 code units, so that their order is the same on every
 * machine. A locale's order is for lists that a person reads.
 */
export function compareCodeUnits(a: string, b: string): number {
  return a < b ? -1 : a > b ? 1 : 0;
}
