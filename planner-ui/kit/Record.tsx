import type { ReactNode } from 'react';
import { Button } from './Button.tsx';
import styles from './Record.module.css';
import { TypeChip } from './TypeChip.tsx';

interface RecordProps {
  /** Of what kind it is, where a list holds several. */
  readonly chip?: string;
  readonly title: string;
  /** The one figure by which people know it. */
  readonly figure?: string;
  readonly onRemove?: (() => void) | undefined;
  /** Left out: "Remove" and the title. */
  readonly removeLabel?: string;
  /** What else goes with it. */
  readonly removeTip?: string | undefined;
  readonly children: ReactNode;
}

/** One item of a list, edited where it stands. */
export function Record({
  chip,
  title,
  figure,
  onRemove,
  removeLabel,
  removeTip,
  children,
}: RecordProps) {
  return (
    <div className={styles['record']}>
      <details open>
        <summary>
          {chip && <TypeChip>{chip}</TypeChip>}
          <h3>{title}</h3>
          {figure && <span className={styles['figure']}>{figure}</span>}
        </summary>
        <div className={styles['content']}>{children}</div>
      </details>
      {onRemove && (
        <div className={styles['remove']}>
          <Button
            small
            title={removeTip}
            aria-label={removeLabel ?? `Remove ${title}`}
            onClick={onRemove}
          >
            Remove
          </Button>
        </div>
      )}
    </div>
  );
}
