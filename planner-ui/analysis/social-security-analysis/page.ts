import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'analysis',
  address: 'social-security-analysis',
  title: 'Social Security Optimizer',
  rail: { group: 'Optimize', place: 4 },
  articles: [
    'reading-the-social-security-analysis-page',
    'break-even-useful-lens',
    'mortality-weighted-social-security',
    'social-security-bridge',
  ],
  load: async () => (await import('./SsAnalysisPage.tsx')).SsAnalysisPage,
};
