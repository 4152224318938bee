import { type ReactNode, useEffect, useState } from 'react';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import type { InactivityLockMinutes } from '#window-bridge/inactivityLockMinutes.ts';
import { InactivityLockPanel } from '../lock/InactivityLockPanel.tsx';
import { LegalPanel } from './LegalPanel.tsx';
import { SettingsFrame } from './SettingsFrame.tsx';
import styles from './SettingsScreen.module.css';
import { LEGAL_TOPIC, LOCK_TOPIC, type SettingsTopic } from './settingsTopics.ts';
import { usePanelInSight } from './usePanelInSight.ts';

interface SettingsScreenProps {
  readonly appVersion: string;
  /** Null in a plain browser, which has no lock. */
  readonly desktop: Pick<DesktopApi, 'inactivityLock'> | null;
  /** All topics in order, if the caller adds more than those of the planner. */
  readonly topics?: readonly SettingsTopic[];
  /** The panels of the topics that the caller adds, by topic id. */
  readonly panels?: Readonly<Record<string, ReactNode>>;
}

/** The settings of the planner. The caller can add `topics` and `panels` of its own. */
export function SettingsScreen({
  appVersion,
  desktop,
  topics = [LOCK_TOPIC, LEGAL_TOPIC],
  panels = {},
}: SettingsScreenProps) {
  const [column, inSight] = usePanelInSight();
  const allPanels: typeof panels = {
    ...panels,
    [LOCK_TOPIC.id]: desktop && <LockSetting lock={desktop.inactivityLock} />,
    [LEGAL_TOPIC.id]: <LegalPanel appVersion={appVersion} />,
  };
  const shown = topics.filter(({ id, address }) => address ?? allPanels[id]);
  return (
    <SettingsFrame topics={shown} current={inSight}>
      <div ref={column} className={styles['page']}>
        {shown.map(
          ({ id, address }) =>
            !address && (
              <div key={id} id={id} tabIndex={-1}>
                {allPanels[id]}
              </div>
            ),
        )}
      </div>
    </SettingsFrame>
  );
}

function LockSetting({ lock }: { readonly lock: DesktopApi['inactivityLock'] }) {
  const [minutes, setMinutes] = useState<InactivityLockMinutes | null>(null);
  useEffect(() => {
    lock.getSetting().then(setMinutes, () => {
      // If the setting cannot be read, the panel keeps showing that it is being read.
    });
  }, [lock]);
  return <InactivityLockPanel lock={lock} lockMinutes={minutes} setLockMinutes={setMinutes} />;
}
