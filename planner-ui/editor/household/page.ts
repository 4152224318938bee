import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'editor',
  address: 'household',
  title: 'Household',
  rail: { group: 'Enter', place: 1 },
  load: async () => (await import('./HouseholdSection.tsx')).HouseholdSection,
};
