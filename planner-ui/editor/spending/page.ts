/*
 * Describes the spending page, whose component is imported only when `load` is called.
 */
import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'editor',
  address: 'spending',
  title: 'Spending',
  rail: { group: 'Enter', place: 7 },
  load: async () => (await import('./SpendingSection.tsx')).SpendingSection,
};
