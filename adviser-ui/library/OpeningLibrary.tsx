import { useEffect, useState } from 'react';
import { Card } from '#planner-ui/kit/Card.tsx';
import { RouteFallback } from '#planner-ui/routes/RouteFallback.tsx';
import styles from './LibraryUnavailableScreen.module.css';

/**
 * If opening the library takes longer than this, the keyring is probably asking for its password.
 * The value is a choice.
 */
const WITHOUT_PASSWORD_MS = 3_000;

/**
 * Stands in place of all pages until it is known whether there is a client library, and the first
 * page has loaded.
 */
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
