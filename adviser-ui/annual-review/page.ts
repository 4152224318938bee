import type { SitePage } from '#planner-ui/routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/annual-review/:reviewId?',
  title: 'Annual reviews',
  navigation: { label: 'Annual reviews', group: 'monitoring', place: 3 },
  needsLibrary: true,
  load: async () => (await import('./AnnualReviewScreen.tsx')).AnnualReviewScreen,
};
