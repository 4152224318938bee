import { useEffect, useRef, useState } from 'react';
import type { InactivityLockApi } from '#window-bridge/inactivityLockApi.ts';
import {
  INACTIVITY_LOCK_MINUTES,
  type InactivityLockMinutes,
} from '#window-bridge/inactivityLockMinutes.ts';
import { SelectField } from '../form/SelectField.tsx';
import { Card } from '../kit/Card.tsx';
import styles from './InactivityLockPanel.module.css';

const FAILURE_SHOWN_MS = 8_000;

interface InactivityLockPanelProps {
  readonly lock: Pick<InactivityLockApi, 'setSetting'>;
  /** Null until the setting has been read. */
  readonly lockMinutes: InactivityLockMinutes | null;
  readonly setLockMinutes: (minutes: InactivityLockMinutes) => void;
}

export function InactivityLockPanel({
  lock,
  lockMinutes,
  setLockMinutes,
}: InactivityLockPanelProps) {
  const [hasFailed, setHasFailed] = useState(false);
  const hideFailure = useRef<number>(undefined);
  useEffect(() => () => clearTimeout(hideFailure.current), []);

  const choose = async (minutes: InactivityLockMinutes) => {
    const answer = await lock.setSetting(minutes);
    setLockMinutes(answer.minutes);
    setHasFailed(!answer.ok);
    clearTimeout(hideFailure.current);
    if (!answer.ok) {
      hideFailure.current = window.setTimeout(() => setHasFailed(false), FAILURE_SHOWN_MS);
    }
  };
  return (
    <Card title="Inactivity lock">
      <div className={styles['setting']}>
        <p>
          The operating system’s key store holds no user secret, so this is a screen-privacy
          control, not a cryptographic boundary.
        </p>
        <SelectField
          label="Lock after"
          options={lockMinutes === null ? [] : OPTIONS}
          value={lockMinutes === null ? '' : `${lockMinutes}`}
          onCommit={(value) => choose(Number(value) as InactivityLockMinutes)}
          note={
            hasFailed
              ? 'Could not save this setting. It stays in effect until you quit; after a restart the last saved value comes back.'
              : null
          }
          {...(lockMinutes === null && {
            placeholder: 'Reading the saved setting…',
            disabled: true,
          })}
        />
      </div>
    </Card>
  );
}

const OPTIONS = INACTIVITY_LOCK_MINUTES.map((minutes) => ({
  value: `${minutes}` as const,
  label: minutes === 0 ? 'Off' : `${minutes} minutes`,
}));
