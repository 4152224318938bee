import styles from './RouteFallback.module.css';

/** Takes the place of a page while it is loading. */
export function RouteFallback() {
  return (
    <div role="status" aria-label="Loading" aria-busy="true" className={styles['fallback']}>
      <p>Loading this section…</p>
      <div aria-hidden="true" style={{ height: '2rem' }} />
      <div aria-hidden="true" style={{ height: '14rem' }} />
    </div>
  );
}
