import { NavLink } from 'react-router';
import { usePublishedHeight } from '../kit/usePublishedHeight.ts';
import styles from './Chrome.module.css';
import { ThemeToggle } from './ThemeToggle.tsx';

const NAVIGATION = [
  { to: '/', label: 'Library' },
  { to: '/settings', label: 'Settings' },
  { to: '/examples', label: 'Examples' },
] as const;

/** The bar at the top of the window, which stays while the page under it scrolls. */
export function Chrome({ appVersion }: { readonly appVersion: string }) {
  const bar = usePublishedHeight<HTMLElement>('--kestrix-chrome-h');
  return (
    <header ref={bar} className={styles['chrome']}>
      <div className={styles['line']}>
        <span className={styles['mark']}>Corvanta</span>
        <span className={styles['badge']}>KESTRIX</span>
        <span className={styles['version']} title="App version">
          v{appVersion}
        </span>
        <nav aria-label="Pages">
          {NAVIGATION.map(({ to, label }) => (
            <NavLink key={to} to={to} end={to === '/'}>
              {label}
            </NavLink>
          ))}
        </nav>
        <ThemeToggle />
      </div>
    </header>
  );
}
