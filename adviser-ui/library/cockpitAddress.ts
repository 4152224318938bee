/** The tax cockpit of a proposal, held against one of the household's baselines if one is named. */
export function cockpitAddress(planId: string, baseline?: string): string {
  const address = `/cockpit/${planId}`;
  return baseline === undefined ? address : `${address}?${new URLSearchParams({ baseline })}`;
}
