import type { ReactNode } from 'react';
import styles from './NamedFields.module.css';

interface NamedFieldsProps {
  readonly name: string;
  readonly children: ReactNode;
}

/** Groups fields under a name, for labels that occur several times on the page. */
export function NamedFields({ name, children }: NamedFieldsProps) {
  return (
    <fieldset className={styles['group']}>
      <legend>{name}</legend>
      {children}
    </fieldset>
  );
}
