interface MapFilters {
  /** Null: the whole household. */
  readonly focusName: string | null;
  readonly hidesGroups: boolean;
}

/** What the figures are of, where not all of the household is shown. */
export function scopeLabel({ focusName, hidesGroups }: MapFilters): string {
  return focusName !== null && !hidesGroups ? `for ${focusName}` : 'for the items shown';
}

/** How to see all of it again. */
export function clearHint({ focusName, hidesGroups }: MapFilters): string {
  if (focusName === null) return 'clear the group filters';
  return hidesGroups ? 'clear Focus and the group filters' : 'clear Focus';
}
