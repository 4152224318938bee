import type { TaxChecklistItem } from '#archive-parser/records/taxRecords/taxChecklistItems.ts';
import type { UsdCents } from '#engine/model/fieldKinds.ts';

type AmountRange = NonNullable<TaxChecklistItem['plannedAmountRangeCents']>;

/**
 * Changes one end of a range. A new range gets the entered amount at both ends. An emptied end
 * becomes 0, or removes the range if the other end is 0 too.
 */
export function withRangeEnd(
  range: AmountRange | null,
  end: keyof AmountRange,
  entered: UsdCents | null,
): AmountRange | null {
  const otherEnd = end === 'minCents' ? range?.maxCents : range?.minCents;
  if (entered === null && !otherEnd) return null;
  const cents = entered ?? NO_CENTS;
  return { ...(range ?? { minCents: cents, maxCents: cents }), [end]: cents };
}

const NO_CENTS = 0 as UsdCents;

/** The items of a checklist by tax year, the earliest first. */
export function groupChecklistItemsByYear(
  items: readonly TaxChecklistItem[],
): readonly (readonly [year: number, items: readonly TaxChecklistItem[]])[] {
  const inOrder = items.toSorted((a, b) => a.year - b.year || a.actionId.localeCompare(b.actionId));
  return [...Map.groupBy(inOrder, ({ year }) => year)];
}
