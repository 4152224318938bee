import type { SitePage } from '#planner-ui/routes/pageRecord.ts';
import { page as plannerSettings } from '#planner-ui/settings/page.ts';

export const page: SitePage = {
  ...plannerSettings,
  load: async () => (await import('./SettingsPage.tsx')).SettingsPage,
};
