import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'editor',
  address: 'insurance',
  title: 'Insurance',
  rail: { group: 'Enter', place: 4 },
  load: async () => (await import('./InsuranceSection.tsx')).InsuranceSection,
};
