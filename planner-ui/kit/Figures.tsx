import type { ReactNode } from 'react';
import styles from './Figures.module.css';
import type { Tone } from './StatusPill.tsx';

export interface Figure {
  readonly label: string;
  readonly value: ReactNode;
  /** A small line under the figure. */
  readonly note?: string;
  readonly tone?: Tone;
}

interface FiguresProps {
  readonly items: readonly Figure[];
  readonly framed?: boolean;
}

/** A few large figures side by side, each with its label. */
export function Figures({ items, framed = false }: FiguresProps) {
  return (
    <dl className={styles['figures']} data-framed={framed}>
      {items.map(({ label, value, note, tone }) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd className={styles['value']} data-tone={tone}>
            {value}
          </dd>
          {note && <dd className={styles['note']}>{note}</dd>}
        </div>
      ))}
    </dl>
  );
}
