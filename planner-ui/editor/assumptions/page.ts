import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'editor',
  address: 'assumptions',
  title: 'Assumptions',
  rail: { group: 'Enter', place: 9 },
  load: async () => (await import('./AssumptionsSection.tsx')).AssumptionsSection,
};
