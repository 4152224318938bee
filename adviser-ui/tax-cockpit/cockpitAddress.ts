/** The tax cockpit of a proposal, held against one of the household's baselines. */
export const cockpitAddress = (planId: string, baseline: string): string =>
  `/cockpit/${planId}?${new URLSearchParams({ baseline })}`;
