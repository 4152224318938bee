import type { Property } from '../model/propertyAndDebt.ts';

/** The year in which a property is sold; null: never. A sale planned for the past is caught up on. */
export function effectivePropertySaleYear(
  { plannedSaleYear }: Readonly<Pick<Property, 'plannedSaleYear'>>,
  startYear: number,
): number | null {
  return plannedSaleYear === null ? null : Math.max(plannedSaleYear, startYear);
}
