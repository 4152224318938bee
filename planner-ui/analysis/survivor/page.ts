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
    'planning-for-couples-and-survivor-years',
    'survivor-spending-in-couple-plans',
    'appealing-irmaa-ssa-44',
  ],
  load: async () => (await import('./SurvivorTransitionPage.tsx')).SurvivorTransitionPage,
};
