import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'analysis',
  address: 'social-security-analysis',
  title: 'Social Security Optimizer',
  rail: { group: 'Optimize', place: 4 },
  articles: [
    'reading-the-social-security-analysis-page',
    'social-security-claiming-age-basics',
    'spousal-and-survivor-benefits',
    'mortality-weighted-social-security',
    'break-even-useful-lens',
  ],
  load: async () => (await import('./SsAnalysisPage.tsx')).SsAnalysisPage,
};
