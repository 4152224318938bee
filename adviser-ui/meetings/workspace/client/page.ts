import type { SitePage } from '#planner-ui/routes/pageRecord.ts';

/** The same screen for a household of which no editable plan may be left. */
export const page: SitePage = {
  kind: 'site',
  address: '/meeting/client/:clientId',
  title: 'Meeting workspace',
  needsLibrary: true,
  load: async () => (await import('../ScenarioWorkspaceScreen.tsx')).ScenarioWorkspaceScreen,
};
