import type { SitePage } from '#planner-ui/routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/memo/:memoId',
  title: 'CPA memo',
  partOf: '/cockpit/:planId',
  needsLibrary: true,
  load: async () => (await import('./MemoScreen.tsx')).MemoScreen,
};
