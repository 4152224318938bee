/*
 * Registers the meeting workspace under the address of a plan, and imports its screen only when
 * `load` is called.
 */
import type { SitePage } from '#planner-ui/routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/meeting/:planId',
  title: 'Meeting workspace',
  planWay: { label: 'Meetings', place: 1 },
  needsLibrary: true,
  load: async () => (await import('./ScenarioWorkspaceScreen.tsx')).ScenarioWorkspaceScreen,
};
