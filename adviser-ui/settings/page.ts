import type { SitePage } from '#planner-ui/routes/pageRecord.ts';
import { page as plannerSettings } from '#planner-ui/settings/page.ts';
import { hasClientLibrary } from '../library/clientLibrary.ts';

export const page: SitePage = {
  ...plannerSettings,
  async load() {
    if (!window.desktop) return plannerSettings.load();
    const { SettingsPage, SettingsPageWithoutLibrary } = await import('./SettingsPage.tsx');
    return (await hasClientLibrary()) ? SettingsPage : SettingsPageWithoutLibrary;
  },
};
