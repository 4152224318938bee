/** A person types it before a deletion. */
export const OFFBOARDING_TYPED_ACKNOWLEDGMENT = 'EXTERNAL COPIES ARE OUTSIDE CORVANTA CONTROL';

/** What a firm without a profile is called. */
export const UNNAMED_FIRM = 'this firm';

const MAX_TYPED_CHARS = 120;

/**
 * A name as a person can type it off. Pasted ones may have blanks that no key makes, and restored ones
 * may be longer than a field takes.
 */
export function typeableName(name = ''): string {
  return name.normalize().replace(/\s/g, ' ').slice(0, MAX_TYPED_CHARS).trim();
}
