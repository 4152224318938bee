import { NavLink } from 'react-router';
import { usePublishedHeight } from '../kit/usePublishedHeight.ts';
import { usePages } from '../routes/pages.tsx';
import styles from './Chrome.module.css';
import { SaveReportPdf } from './SaveReportPdf.tsx';
import { ThemeToggle } from './ThemeToggle.tsx';
import { rootOf } from './titles.ts';

/** The bar at the top of the window, which stays while the page under it scrolls. */
export function Chrome({ appVersion }: { readonly appVersion: string }) {
  const { navigation } = usePages();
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
          {navigation.map(({ title, pages }) => (
            <div key={title}>
              {pages.map(({ address, navigation }) => (
                <NavLink key={address} to={rootOf(address)} end={address === '/'}>
                  {navigation?.label}
                </NavLink>
              ))}
            </div>
          ))}
        </nav>
        <SaveReportPdf />
        <ThemeToggle />
      </div>
    </header>
  );
}
