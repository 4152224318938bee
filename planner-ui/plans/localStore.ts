/** Where the window keeps small things that belong to no plan. */
export const STORAGE_KEYS = {
  insightsDismissed: 'corvanta.insights.dismissed',
  examplesExpanded: 'corvanta.examples.expanded',
  longevity: 'corvanta.longevity.v1',
  longevityPartner: 'corvanta.longevity.partner.v1',
  fedInvestCache: 'corvanta.fedinvest.v1',
} as const;

/** Null also if the browser refuses access to its storage, which must not stop the planner. */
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
    // The caller's value then only lasts until the window closes.
  }
}
