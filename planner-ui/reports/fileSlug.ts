/**
 * Converts a name to a part of a file name that all systems accept. Empty if it has no letters from
 * a to z and no digits.
 */
export function fileSlug(text: string): string {
  return text
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');
}
