import type { PageRecord } from './routes/pageRecord.ts';

/**
 * The records of all planner pages, one from each folder with a page. `collectPages` makes them
 * available to the shell.
 */
export const PLANNER_PAGES: readonly PageRecord[] = Object.values(
  import.meta.glob<PageRecord>('./**/page.ts', { eager: true, import: 'page' }),
);
