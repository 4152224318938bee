import type { SitePage } from '../../routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/how-tested',
  title: 'How Corvanta is tested',
  column: 'narrow',
  load: async () => (await import('./HowTestedPage.tsx')).HowTestedPage,
};
