/*
 * Describes the scenarios page as plain data; its component is imported only when `load` is
 * called, not with this record.
 */
import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'analysis',
  address: 'scenarios',
  title: 'Scenarios',
  rail: { group: 'Explore', place: 3 },
  articles: [
    'using-scenarios-to-compare-choices',
    'sensitivity-testing-what-changes-the-answer',
    'how-assumptions-change-the-answer',
  ],
  load: async () => (await import('./ScenariosPage.tsx')).ScenariosPage,
};
