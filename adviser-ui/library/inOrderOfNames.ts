import { onFirstUse } from '#engine/foundation/onFirstUse.ts';

const names = onFirstUse(() => new Intl.Collator(undefined, { numeric: true }));

/** As a person looks for them in a list. */
export const compareNames = (a: string, b: string): number => names().compare(a, b);

export function inOrderOfNames<Named extends { readonly name: string }>(
  all: readonly Named[],
): readonly Named[] {
  return all.toSorted((a, b) => compareNames(a.name, b.name));
}
