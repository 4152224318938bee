import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'analysis',
  address: 'spending-solver',
  title: 'How much can I spend?',
  rail: { group: 'Optimize', place: 3 },
  articles: [
    'how-much-can-i-spend',
    'spending-profiles-and-the-retirement-smile',
    'dynamic-spending-guardrails',
  ],
  load: async () => (await import('./SpendingSolverPage.tsx')).SpendingSolverPage,
};
