import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'analysis',
  address: 'optimize',
  title: 'Roth & Tax Optimizer',
  rail: { group: 'Optimize', place: 2 },
  articles: [
    'how-the-optimizer-thinks',
    'how-the-optimizer-values-after-tax-estate',
    'roth-conversion-basics',
  ],
  load: async () => (await import('./OptimizePage.tsx')).OptimizePage,
};
