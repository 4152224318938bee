import { page as home } from '#planner-ui/home/page.ts';
import type { SitePage } from '#planner-ui/routes/pageRecord.ts';
import { hasClientLibrary } from './clientLibrary.ts';

export const page: SitePage = {
  ...home,
  load: async () =>
    (await hasClientLibrary()) ? (await import('./LibraryScreen.tsx')).LibraryScreen : home.load(),
};
