import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'analysis',
  address: 'household-map',
  title: 'Household map',
  rail: { group: 'Explore', place: 4 },
  load: async () => (await import('./HouseholdMapPage.tsx')).HouseholdMapPage,
};
