import type { SitePage } from '../routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/disclaimer',
  title: 'Disclaimer',
  column: 'wide',
  load: async () => (await import('./DisclaimerPage.tsx')).DisclaimerPage,
};
