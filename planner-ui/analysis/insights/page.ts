import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'analysis',
  address: 'insights',
  title: 'Insights',
  rail: { group: 'Optimize', place: 1 },
  load: async () => (await import('./InsightsPage.tsx')).InsightsPage,
};
