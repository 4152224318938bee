import { useEffect, useState } from 'react';
import { Card } from '#planner-ui/kit/Card.tsx';
import { RouteFallback } from '#planner-ui/routes/RouteFallback.tsx';
import styles from './LibraryUnavailableScreen.module.css';

/** Opening the library takes longer than this only if the keyring asks for its password. */
const WITHOUT_PASSWORD_MS = 3_000;

/** Stands in place of all pages until it is known where the plans are. */
export function OpeningLibrary() {
  const [isWaiting, setWaiting] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setWaiting(true), WITHOUT_PASSWORD_MS);
    return () => clearTimeout(timer);
  }, []);
  if (!isWaiting) return <RouteFallback />;
  return (
    <main className={styles['page']} role="status">
      <Card title="Your keyring has not answered yet">
        <p>
          It may be asking for its password in another window. Your plans open as soon as it is
          unlocked.
        </p>
      </Card>
    </main>
  );
}
