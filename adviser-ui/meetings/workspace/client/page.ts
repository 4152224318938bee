import type { SitePage } from '#planner-ui/routes/pageRecord.ts';

/**
 * The meeting workspace at an address that names the client instead of a plan, because a household
 * may have baselines but no plan any more.
 */
export const page: SitePage = {
  kind: 'site',
  address: '/meeting/client/:clientId',
  title: 'Meeting workspace',
  needsLibrary: true,
  load: async () => (await import('../ScenarioWorkspaceScreen.tsx')).ScenarioWorkspaceScreen,
};
