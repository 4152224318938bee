/** What to say of a choice that names no single thing of the plan. */
export interface ChoiceWords {
  readonly unchosen: string;
  readonly gone: string;
  readonly repeated: string;
}

/** The one row that somebody chose. Else null, and an issue more. */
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
