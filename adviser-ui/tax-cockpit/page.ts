import type { SitePage } from '#planner-ui/routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/cockpit/:planId',
  title: 'Tax cockpit',
  planWay: { label: 'Tax cockpit', place: 2 },
  needsLibrary: true,
  load: async () => (await import('./TaxCockpitScreen.tsx')).TaxCockpitScreen,
};
