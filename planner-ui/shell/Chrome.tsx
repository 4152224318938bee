import styles from './Chrome.module.css';
import { ThemeToggle } from './ThemeToggle.tsx';

/** The bar at the top of the window, which stays while the page under it scrolls. */
export function Chrome({ appVersion }: { readonly appVersion: string }) {
  return (
    <header className={styles['chrome']}>
      <span className={styles['mark']}>Corvanta</span>
      <span className={styles['badge']}>KESTRIX</span>
      <span className={styles['version']} title="App version">
        v{appVersion}
      </span>
      <ThemeToggle />
    </header>
  );
}
