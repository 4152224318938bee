/** The text that the user has to type, besides a name, to confirm a deletion. */
export const OFFBOARDING_TYPED_ACKNOWLEDGMENT = 'EXTERNAL COPIES ARE OUTSIDE CORVANTA CONTROL';

/** Stands for the name of a firm that has not entered one. */
export const UNNAMED_FIRM = 'this firm';

const MAX_TYPED_CHARS = 120;

/**
 * Returns a name in a form that can be typed. A pasted name may contain spaces that no key
 * produces, and a restored one may be longer than a text field allows.
 */
export function typeableName(name = ''): string {
  return name.normalize().replace(/\s/g, ' ').slice(0, MAX_TYPED_CHARS).trim();
}
