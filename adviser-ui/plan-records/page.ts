/*
 * Registers the records screen, reached with or without a record id.
 */
import type { SitePage } from '#planner-ui/routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/records/:recordId?',
  title: 'Records',
  navigation: { label: 'Records', group: 'office', place: 1 },
  needsLibrary: true,
  // Imports the screen's code on demand.
  load: async () => (await import('./RecordsPage.tsx')).RecordsPage,
};
