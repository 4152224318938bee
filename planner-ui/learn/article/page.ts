import type { SitePage } from '../../routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/learn/:slug',
  title: 'Learn',
  column: 'narrow',
  load: async () => (await import('./ArticlePage.tsx')).ArticlePage,
};
