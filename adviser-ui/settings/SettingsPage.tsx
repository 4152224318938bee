import type { SitePageProps } from '#planner-ui/routes/pageRecord.ts';
import { SettingsScreen } from '#planner-ui/settings/SettingsScreen.tsx';
import { AdviserPanel } from './AdviserPanel.tsx';

/** The settings of the planner, below those of an adviser. */
export function SettingsPage({ appVersion, desktop }: SitePageProps) {
  return (
    <SettingsScreen appVersion={appVersion} desktop={desktop}>
      {desktop && <AdviserPanel adviser={desktop.adviser} />}
    </SettingsScreen>
  );
}
