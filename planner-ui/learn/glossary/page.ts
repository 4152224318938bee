import type { SitePage } from '../../routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/learn/glossary',
  title: 'Glossary',
  column: 'narrow',
  load: async () => (await import('./GlossaryPage.tsx')).GlossaryPage,
};
