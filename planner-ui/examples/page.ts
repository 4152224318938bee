import type { SitePage } from '../routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/examples',
  title: 'Examples',
  navigation: { label: 'Examples', group: 'reading', place: 1 },
  column: 'wide',
  load: async () => (await import('./ExamplesPage.tsx')).ExamplesPage,
};
