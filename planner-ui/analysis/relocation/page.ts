import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'analysis',
  address: 'relocation',
  title: 'Relocation Compare',
  rail: { group: 'Explore', place: 6 },
  articles: ['what-changes-when-you-move-states', 'state-income-taxes-in-retirement'],
  load: async () => (await import('./RelocationComparePage.tsx')).RelocationComparePage,
};
