import { Link, useLocation } from 'react-router';
import styles from './KestrixShell.module.css';

export function NotFoundScreen() {
  const { pathname } = useLocation();
  return (
    <main className={styles['content']}>
      <h1>This page doesn’t exist</h1>
      <p>
        Nothing in Corvanta Kestrix is at <code>{pathname}</code>. The link may be from an older
        version, or the record it pointed to may have been deleted.
      </p>
      <p>
        <Link to="/">Back to library</Link>
      </p>
    </main>
  );
}
