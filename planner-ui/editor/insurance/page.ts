/*
 * Describes the insurance editor's page: its address, title, place in the rail and related
 * articles.
 */
import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'editor',
  address: 'insurance',
  title: 'Insurance',
  rail: { group: 'Enter', place: 4 },
  articles: [
    'insurance-in-your-retirement-plan',
    'long-term-care-costs-and-insurance',
    'long-term-care-insurance-as-risk-transfer',
    'permanent-life-insurance-in-a-plan',
  ],
  // The dynamic import defers the section's code until load is called.
  load: async () => (await import('./InsuranceSection.tsx')).InsuranceSection,
};
