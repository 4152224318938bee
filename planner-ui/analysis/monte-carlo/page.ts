import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'analysis',
  address: 'monte-carlo',
  title: 'Monte Carlo',
  rail: { group: 'Explore', place: 2 },
  articles: [
    'understanding-monte-carlo-success-rate',
    'sequence-of-returns-risk',
    'why-95-percent-is-not-a-guarantee',
    'historical-vs-random-return-models',
    'what-monte-carlo-proves',
  ],
  load: async () => (await import('./MonteCarloPage.tsx')).MonteCarloPage,
};
