const NAMES = new Intl.Collator(undefined, { numeric: true });

/** As a person looks for them in a list. */
export const compareNames = NAMES.compare;

export function inOrderOfNames<Named extends { readonly name: string }>(
  all: readonly Named[],
): readonly Named[] {
  return all.toSorted((a, b) => compareNames(a.name, b.name));
}
