import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'editor',
  address: 'social-security',
  title: 'Social Security',
  rail: { group: 'Enter', place: 2 },
  load: async () => (await import('./SocialSecuritySection.tsx')).SocialSecuritySection,
};
