/*
 * Registers the survivor page with its place in the rail, its articles and the households it is
 * for. The component is imported only when `load` is called.
 */
import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'analysis',
  address: 'survivor',
  title: 'Survivor transition',
  rail: {
    group: 'Explore',
    place: 5,
    isFor: ({ household: { filingStatus, people } }) =>
      filingStatus === 'marriedFilingJointly' && people.length === 2,
  },
  articles: [
    'widows-penalty-and-survivor-brackets',
    'survivor-planning-for-couples',
    'survivor-spending-in-couple-plans',
    'spousal-and-survivor-benefits',
  ],
  load: async () => (await import('./SurvivorTransitionPage.tsx')).SurvivorTransitionPage,
};
