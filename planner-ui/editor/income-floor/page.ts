import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'editor',
  address: 'income-floor',
  title: 'Income floor',
  rail: { group: 'Enter', place: 6 },
  load: async () => (await import('./IncomeFloorSection.tsx')).IncomeFloorSection,
};
