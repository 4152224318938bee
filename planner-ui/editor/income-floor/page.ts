import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'editor',
  address: 'income-floor',
  title: 'Income floor',
  rail: { group: 'Enter', place: 6 },
  articles: [
    'funded-ratio',
    'pensions-and-annuities',
    'tips-ladders',
    'social-security-bridge',
    'cola-and-inflation-protection',
  ],
  load: async () => (await import('./IncomeFloorSection.tsx')).IncomeFloorSection,
};
