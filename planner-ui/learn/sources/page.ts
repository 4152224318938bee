import type { SitePage } from '../../routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/learn/sources',
  title: 'Sources & review methodology',
  column: 'narrow',
  load: async () => (await import('./SourcesPage.tsx')).SourcesPage,
};
