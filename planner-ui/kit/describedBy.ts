/** The `aria-describedby` text of the elements that are there, in reading order. */
export function describedBy(...ids: readonly (string | null | undefined)[]): string | undefined {
  return ids.filter(Boolean).join(' ') || undefined;
}
