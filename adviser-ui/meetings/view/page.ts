/*
 * Registers the meeting workspace as a page whose screen module is imported only when `load` runs.
 */
import type { SitePage } from '#planner-ui/routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/meeting/:planId/view',
  title: 'Meeting workspace',
  partOf: '/meeting/:planId',
  needsLibrary: true,
  load: async () => (await import('./MeetingViewScreen.tsx')).MeetingViewScreen,
};
