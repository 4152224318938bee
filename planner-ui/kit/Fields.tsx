import type { ReactNode } from 'react';
import styles from './FieldShell.module.css';

/** Lays fields out side by side, as many as have room. */
export function Fields({ children }: { readonly children: ReactNode }) {
  return <div className={styles['fields']}>{children}</div>;
}
