/*
 * Registers the migration screen as a site page; the screen's module is imported when `load` runs.
 */
import type { SitePage } from '#planner-ui/routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/intake/migrations/:batchId?',
  title: 'Migration service',
  needsLibrary: true,
  load: async () => (await import('./MigrationBatchScreen.tsx')).MigrationBatchScreen,
};
