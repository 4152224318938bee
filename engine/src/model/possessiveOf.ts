/** The name of whoever has not entered one. */
export const UNNAMED_PERSON = 'Me';

/** Says in a sentence whose something is: "Ann's". Who has no name yet is spoken to. */
export const possessiveOf = (name: string, your: 'your' | 'Your' = 'your'): string =>
  name === UNNAMED_PERSON ? your : `${name}'s`;
