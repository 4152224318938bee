import { type ReactNode, type Ref, useId } from 'react';
import styles from './Subsection.module.css';

interface SubsectionProps {
  readonly title: string;
  readonly hint?: string;
  /** For links that lead here. */
  readonly id?: string;
  readonly ref?: Ref<HTMLElement>;
  readonly children: ReactNode;
}

export function Subsection({ title, hint, id, ref, children }: SubsectionProps) {
  const titleId = useId();
  return (
    <section ref={ref} id={id} className={styles['subsection']} aria-labelledby={titleId}>
      <h3 id={titleId}>{title}</h3>
      {hint && <p>{hint}</p>}
      {children}
    </section>
  );
}
