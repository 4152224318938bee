/*
 * Registers the discovery page under its address and imports the screen only when `load` is
 * called.
 */
import type { SitePage } from '#planner-ui/routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/household-map/:planId',
  title: 'Household discovery',
  planWay: { label: 'Discovery', place: 3 },
  needsLibrary: true,
  load: async () => (await import('./HouseholdMapDiscoveryScreen.tsx')).HouseholdMapDiscoveryScreen,
};
