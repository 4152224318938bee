/** Keys in `localStorage`, for small things that are stored outside the plans. */
export const STORAGE_KEYS = {
  insightsDismissed: 'corvanta.insights.dismissed',
  examplesExpanded: 'corvanta.examples.expanded',
  longevity: 'corvanta.longevity.v1',
  longevityPartner: 'corvanta.longevity.partner.v1',
  fedInvestCache: 'corvanta.fedinvest.v1',
} as const;

/**
 * Reads a stored text. Null if there is none, or if the browser refuses access to its storage,
 * which must not stop the planner.
 */
export function readLocal(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

export function writeLocal(key: string, value: string): void {
  try {
    localStorage.setItem(key, value);
  } catch {
    // The planner also works without the stored values, so the user is not told.
  }
}
