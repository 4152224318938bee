import type { PageRecord } from '../routes/pageRecord.ts';

export const page: PageRecord = {
  kind: 'sheet',
  address: 'report',
  title: 'Report',
  articles: ['reports-csv-exports-and-sharing'],
  load: async () => (await import('./ReportPage.tsx')).ReportPage,
};
