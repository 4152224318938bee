/** The name of a person who has not entered one. */
export const UNNAMED_PERSON = 'Me';

/** The possessive of a name, such as "Ann's". For a person without a name it is `your`. */
export const possessiveOf = (name: string, your: 'your' | 'Your' = 'your'): string =>
  name === UNNAMED_PERSON ? your : `${name}'s`;
