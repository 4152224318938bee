import type { SitePage } from '#planner-ui/routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/review-queue/:itemId?',
  title: 'Review queue',
  navigation: { label: 'Review queue', group: 'monitoring', place: 2 },
  needsLibrary: true,
  load: async () => (await import('./ReviewQueueScreen.tsx')).ReviewQueueScreen,
};
