interface MapFilters {
  /** Null if the map is not limited to one person. */
  readonly focusName: string | null;
  readonly hidesGroups: boolean;
}

/** Names what the figures cover if the map does not show the whole household. */
export function scopeLabel({ focusName, hidesGroups }: MapFilters): string {
  return focusName !== null && !hidesGroups ? `for ${focusName}` : 'for the items shown';
}

/** Tells the user how to show the whole household again. */
export function clearHint({ focusName, hidesGroups }: MapFilters): string {
  if (focusName === null) return 'clear the group filters';
  return hidesGroups ? 'clear Focus and the group filters' : 'clear Focus';
}
