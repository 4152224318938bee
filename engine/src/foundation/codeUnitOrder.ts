/**
 * The order of ids and keys wherever it is part of a result: by UTF-16 code units, the same on
 * every machine. A locale's order is for lists that a person reads.
 */
export function compareCodeUnits(a: string, b: string): number {
  return a < b ? -1 : a > b ? 1 : 0;
}
