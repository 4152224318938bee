import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'editor',
  address: 'social-security',
  title: 'Social Security',
  rail: { group: 'Enter', place: 2 },
  articles: [
    'social-security-claiming-age-basics',
    'spousal-and-survivor-benefits',
    'earnings-test-before-fra',
    'pia-aime-and-bend-points',
    'divorced-spousal-and-survivor-records',
  ],
  load: async () => (await import('./SocialSecuritySection.tsx')).SocialSecuritySection,
};
