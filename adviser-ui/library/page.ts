import { page as home } from '#planner-ui/home/page.ts';
import type { SitePage } from '#planner-ui/routes/pageRecord.ts';
import { hasClientLibrary } from './clientLibrary.ts';
import { LibraryScreen } from './LibraryScreen.tsx';

export const page: SitePage = {
  ...home,
  load: async () => ((await hasClientLibrary()) ? LibraryScreen : home.load()),
};
