import type { Property } from '../model/propertyAndDebt.ts';

/**
 * The year in which a property is sold. Null if it never is. A sale planned for the past happens in
 * `startYear`.
 */
export function effectivePropertySaleYear(
  { plannedSaleYear }: Readonly<Pick<Property, 'plannedSaleYear'>>,
  startYear: number,
): number | null {
  return plannedSaleYear === null ? null : Math.max(plannedSaleYear, startYear);
}
