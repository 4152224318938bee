import type { SitePage } from '#planner-ui/routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/settings/offboarding',
  title: 'Offboarding',
  needsLibrary: true,
  load: async () => (await import('./OffboardingScreen.tsx')).OffboardingScreen,
};
