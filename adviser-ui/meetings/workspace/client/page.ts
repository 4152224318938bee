import type { SitePage } from '#planner-ui/routes/pageRecord.ts';

/** The meeting workspace by client, because a household may have baselines but no plan any more. */
export const page: SitePage = {
  kind: 'site',
  address: '/meeting/client/:clientId',
  title: 'Meeting workspace',
  needsLibrary: true,
  load: async () => (await import('../ScenarioWorkspaceScreen.tsx')).ScenarioWorkspaceScreen,
};
