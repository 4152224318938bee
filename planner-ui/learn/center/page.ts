import type { SitePage } from '../../routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/learn',
  title: 'Learn',
  navigation: { label: 'Learn', group: 'reading', place: 2 },
  column: 'narrow',
  load: async () => (await import('./LearningCenterPage.tsx')).LearningCenterPage,
};
