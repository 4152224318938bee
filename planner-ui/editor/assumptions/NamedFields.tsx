import type { ReactNode } from 'react';
import styles from './NamedFields.module.css';

interface NamedFieldsProps {
  readonly name: string;
  readonly children: ReactNode;
}

/** For fields whose labels occur several times: the name tells which of them are meant. */
export function NamedFields({ name, children }: NamedFieldsProps) {
  return (
    <fieldset className={styles['group']}>
      <legend>{name}</legend>
      {children}
    </fieldset>
  );
}
