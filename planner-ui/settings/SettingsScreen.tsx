import { type ReactNode, useEffect, useState } from 'react';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import type { InactivityLockMinutes } from '#window-bridge/inactivityLockMinutes.ts';
import { InactivityLockPanel } from '../lock/InactivityLockPanel.tsx';
import { LegalPanel } from './LegalPanel.tsx';
import styles from './SettingsScreen.module.css';

interface SettingsScreenProps {
  readonly appVersion: string;
  /** Null in a plain browser, which has no lock. */
  readonly desktop: Pick<DesktopApi, 'inactivityLock'> | null;
  /** The panels of another room, which come first. */
  readonly children?: ReactNode;
  /** And those that come after the lock. */
  readonly beforeLegal?: ReactNode;
}

export function SettingsScreen({
  appVersion,
  desktop,
  children,
  beforeLegal,
}: SettingsScreenProps) {
  return (
    <main className={styles['page']}>
      <h1>Settings</h1>
      {children}
      {desktop && <LockSetting lock={desktop.inactivityLock} />}
      {beforeLegal}
      <LegalPanel appVersion={appVersion} />
    </main>
  );
}

function LockSetting({ lock }: { readonly lock: DesktopApi['inactivityLock'] }) {
  const [minutes, setMinutes] = useState<InactivityLockMinutes | null>(null);
  useEffect(() => {
    lock.getSetting().then(setMinutes, () => {
      // The panel goes on saying that it reads.
    });
  }, [lock]);
  return <InactivityLockPanel lock={lock} lockMinutes={minutes} setLockMinutes={setMinutes} />;
}
