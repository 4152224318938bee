import type { SitePage } from '../routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/',
  title: 'Client library',
  navigation: { label: 'Library', group: 'clients', place: 1 },
  load: async () => (await import('./HomePage.tsx')).HomePage,
};
