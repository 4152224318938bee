/** Every channel between the desktop process and the primary window, by the key that names it. */
export const DESKTOP_CHANNELS = {
  getPendingOpenPlanFile: 'desktop:plan-file:get-pending-open',
  openPlanFileRequest: 'desktop:plan-file:open-request',
} as const;
