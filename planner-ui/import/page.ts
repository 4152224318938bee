import type { SitePage } from '../routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/import',
  title: 'Import & migrate',
  column: 'wide',
  load: async () => (await import('./ImportPage.tsx')).ImportPage,
};
