import type { SitePage } from '#planner-ui/routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/settings/integrations',
  title: 'Integrations',
  needsLibrary: true,
  load: async () => (await import('./IntegrationsScreen.tsx')).IntegrationsScreen,
};
