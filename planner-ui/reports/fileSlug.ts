/** A name as a part of a file's, which every system takes. Empty where it has no letter that all of them know. */
export function fileSlug(text: string): string {
  return text
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');
}
