import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'analysis',
  address: 'results',
  title: 'Results',
  rail: { group: 'Explore', place: 1 },
  articles: [
    'reading-the-results-page',
    'where-the-money-comes-from-and-goes',
    'troubleshooting-surprising-results',
  ],
  load: async () => (await import('./ResultsPage.tsx')).ResultsPage,
};
