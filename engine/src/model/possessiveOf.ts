/** The name of a household's first person as long as none is entered. */
export const UNNAMED_PERSON = 'Me';

/** The possessive of a name, such as "Ann's". For `UNNAMED_PERSON` it is `your`. */
export const possessiveOf = (name: string, your: 'your' | 'Your' = 'your'): string =>
  name === UNNAMED_PERSON ? your : `${name}'s`;
