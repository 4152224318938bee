/**
 * The address of the tax cockpit for a proposal. `baseline` is the id of the baseline to compare it
 * with.
 */
export function cockpitAddress(planId: string, baseline?: string): string {
  const address = `/cockpit/${planId}`;
  return baseline === undefined ? address : `${address}?${new URLSearchParams({ baseline })}`;
}
