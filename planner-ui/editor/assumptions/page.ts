import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'editor',
  address: 'assumptions',
  title: 'Assumptions',
  rail: { group: 'Enter', place: 9 },
  articles: [
    'understanding-your-plan-assumptions',
    'assumption-general-inflation',
    'assumption-healthcare-inflation',
    'assumption-investment-returns',
    'assumption-longevity-planning-age',
    'assumption-recent-magi',
    'assumption-social-security-cola',
    'assumption-social-security-trust-fund',
    'assumption-state-tax-override',
    'assumption-heir-tax-rate',
  ],
  load: async () => (await import('./AssumptionsSection.tsx')).AssumptionsSection,
};
