/*
 * Describes the firm page as a record, whose `load` imports the screen's code only when called.
 */
import type { SitePage } from '#planner-ui/routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/firm',
  title: 'Firm settings',
  navigation: { label: 'Firm', group: 'office', place: 2 },
  needsLibrary: true,
  load: async () => (await import('./FirmSettingsScreen.tsx')).FirmSettingsScreen,
};
