import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'editor',
  address: 'income',
  title: 'Income',
  rail: { group: 'Enter', place: 5 },
  load: async () => (await import('./IncomeSection.tsx')).IncomeSection,
};
