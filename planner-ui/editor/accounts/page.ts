/*
 * Describes the accounts page of the editor, importing its component only inside `load`.
 */
import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'editor',
  address: 'accounts',
  title: 'Accounts',
  rail: { group: 'Enter', place: 3 },
  load: async () => (await import('./AccountsSection.tsx')).AccountsSection,
};
