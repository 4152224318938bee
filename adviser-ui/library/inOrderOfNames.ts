import { onFirstUse } from '#engine/foundation/onFirstUse.ts';

const names = onFirstUse(() => new Intl.Collator(undefined, { numeric: true }));

/**
 * Compares names in the order of the user's language. Numbers in them count by value: "Plan 9"
 * comes before "Plan 10".
 */
export const compareNames = (a: string, b: string): number => names().compare(a, b);

export function inOrderOfNames<Named extends { readonly name: string }>(
  all: readonly Named[],
): readonly Named[] {
  return all.toSorted((a, b) => compareNames(a.name, b.name));
}
