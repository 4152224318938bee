/** Messages for a choice that does not match exactly one item of the plan. */
export interface ChoiceWords {
  readonly unchosen: string;
  readonly gone: string;
  readonly repeated: string;
}

/**
 * Returns the row with this id. If there is none or more than one, returns null and adds a message
 * to `issues`.
 */
export function soleChoice<Row extends { readonly id: string }>(
  rows: readonly Row[],
  id: string,
  { unchosen, gone, repeated }: ChoiceWords,
  issues: string[],
): Row | null {
  const [row, ...others] = rows.filter((candidate) => candidate.id === id);
  if (id.trim() !== '' && row !== undefined && others.length === 0) return row;
  issues.push(id.trim() === '' ? unchosen : row === undefined ? gone : repeated);
  return null;
}
