/**
 * Joins the ids for `aria-describedby`, in reading order, without those of elements that are not
 * there.
 */
export function describedBy(...ids: readonly (string | null | undefined)[]): string | undefined {
  return ids.filter(Boolean).join(' ') || undefined;
}
