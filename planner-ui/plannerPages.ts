import type { PageRecord } from './routes/pageRecord.ts';

/** What each folder with a page says of it. For the window's entry and for tests: see `PagesProvider`. */
export const PLANNER_PAGES: readonly PageRecord[] = Object.values(
  import.meta.glob<PageRecord>('./**/page.ts', { eager: true, import: 'page' }),
);
