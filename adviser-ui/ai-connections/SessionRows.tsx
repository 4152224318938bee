import type { AiSession, SessionGroup } from './connectionTexts.ts';
import { formatAge, groupSessionsByApp, sessionClientLabel } from './connectionTexts.ts';
import styles from './SessionRows.module.css';

interface SessionsProps {
  readonly sessions: readonly AiSession[];
}

/** The sessions of one connection, a row each. */
export function SessionRows({ sessions }: SessionsProps) {
  return (
    <ul className={styles['sessions']}>
      {sessions.map((session) => (
        <SessionRow
          key={session.instanceId}
          label={sessionClientLabel(session)}
          isSelfReported={Boolean(session.clientName)}
          count={1}
          connected={session.connected}
          ageMs={session.ageMs}
        />
      ))}
    </ul>
  );
}

/** Sessions that belong to none of the connections, a row for each app and version. */
export function GroupedSessionRows({ sessions }: SessionsProps) {
  return (
    <ul className={styles['sessions']}>
      {groupSessionsByApp(sessions).map((group) => (
        <SessionRow key={`${group.isSelfReported} ${group.label}`} {...group} />
      ))}
    </ul>
  );
}

function SessionRow({ label, isSelfReported, count, connected, ageMs }: SessionGroup) {
  return (
    <li>
      <span>
        {label}
        {isSelfReported && ' (self-reported)'}
        {count > 1 && ` · ${count} sessions`}
      </span>
      <span>
        {connected ? <strong>Connected</strong> : 'Last active'} · {formatAge(ageMs)}
      </span>
    </li>
  );
}
