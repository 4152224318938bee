import type { SitePageProps } from '#planner-ui/routes/pageRecord.ts';
import { SettingsScreen } from '#planner-ui/settings/SettingsScreen.tsx';
import { RecordGovernancePanel } from '../records/RecordGovernancePanel.tsx';
import { AdviserPanel } from './AdviserPanel.tsx';

/** The settings of the planner, with those of an adviser. */
export function SettingsPage({ appVersion, desktop }: SitePageProps) {
  return (
    <SettingsScreen
      appVersion={appVersion}
      desktop={desktop}
      beforeLegal={desktop && <RecordGovernancePanel adviser={desktop.adviser} />}
    >
      {desktop && <AdviserPanel adviser={desktop.adviser} />}
    </SettingsScreen>
  );
}
