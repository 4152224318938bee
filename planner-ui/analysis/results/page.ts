import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'analysis',
  address: 'results',
  title: 'Results',
  rail: { group: 'Explore', place: 1 },
  load: async () => (await import('./ResultsPage.tsx')).ResultsPage,
};
