import type { SitePage } from '../../routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/compare',
  title: 'Compare plans',
  rail: { group: 'Explore', place: 7 },
  column: 'wide',
  load: async () => (await import('./ComparePlansPage.tsx')).ComparePlansPage,
};
