/*
 * Registers the address and title of the rollover review and imports its screen only when `load`
 * is called.
 */
import type { SitePage } from '#planner-ui/routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/rollover/:reviewId',
  title: 'Annual rollover review',
  partOf: '/cockpit/:planId',
  needsLibrary: true,
  load: async () => (await import('./RolloverReviewScreen.tsx')).RolloverReviewScreen,
};
