/*
 * Registers the card as an analysis page and imports its component only when `load` runs.
 */
import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'analysis',
  address: 'assumptions-card',
  title: 'Assumptions card',
  partOf: 'assumptions',
  backLabel: 'Your assumptions',
  load: async () => (await import('./AssumptionsCardPage.tsx')).AssumptionsCardPage,
};
