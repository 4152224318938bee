/*
 * Describes the strategy page for the planner's navigation, and imports its component only when
 * `load` runs.
 */
import type { PlanPage } from '../../routes/pageRecord.ts';

export const page: PlanPage = {
  kind: 'editor',
  address: 'strategy',
  title: 'Strategy',
  rail: { group: 'Enter', place: 8 },
  load: async () => (await import('./StrategySection.tsx')).StrategySection,
};
