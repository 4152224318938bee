import type { SitePage } from '#planner-ui/routes/pageRecord.ts';
import { page as plannerSettings } from '#planner-ui/settings/page.ts';
import { hasClientLibrary } from '../library/clientLibrary.ts';

export const page: SitePage = {
  ...plannerSettings,
  load: async () =>
    (await hasClientLibrary())
      ? (await import('./SettingsPage.tsx')).SettingsPage
      : plannerSettings.load(),
};
