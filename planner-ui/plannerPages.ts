import type { PageRecord } from './routes/pageRecord.ts';

/**
 * The records of all planner pages, one from each folder with a page. The window's entry passes
 * them to `PagesProvider`, and so do tests.
 */
export const PLANNER_PAGES: readonly PageRecord[] = Object.values(
  import.meta.glob<PageRecord>('./**/page.ts', { eager: true, import: 'page' }),
);
