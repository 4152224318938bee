import { type ReactNode, use, useState } from 'react';
import { Button } from './Button.tsx';
import styles from './Record.module.css';
import { RecordListCtx } from './RecordList.tsx';
import { TypeChip } from './TypeChip.tsx';

interface RecordProps {
  /** Of what kind it is, where a list holds several. */
  readonly chip?: string;
  readonly title: string;
  /** The one figure by which people know it. */
  readonly figure?: string;
  /** What it is called once it is removed, if its title alone would not tell. */
  readonly name?: string;
  /** Left out: "Remove" and the name. */
  readonly removeLabel?: string;
  readonly onRemove?: (() => void | Promise<void>) | undefined;
  /** What else goes with it. */
  readonly removeTip?: string | undefined;
  /** Also where records start folded, since they are many. */
  readonly startsOpen?: boolean;
  /** For what takes time to draw, and cannot be wrong: made once somebody opens it. */
  readonly isLate?: boolean;
  readonly children: ReactNode;
}

/** One item of a list, edited where it stands. */
export function Record({
  chip,
  title,
  name = title,
  removeLabel = `Remove ${name}`,
  figure,
  onRemove,
  removeTip,
  startsOpen = false,
  isLate = false,
  children,
}: RecordProps) {
  const list = use(RecordListCtx);
  // Only at first: later, whoever reads it says what is open.
  const [isOpenAtFirst] = useState(startsOpen || !list?.startsFolded);
  const [wasOpened, setOpened] = useState(isOpenAtFirst);
  return (
    <div className={styles['record']} data-item={list?.path}>
      <details
        open={isOpenAtFirst}
        onToggle={({ currentTarget, target }) => {
          if (target === currentTarget && currentTarget.open) setOpened(true);
        }}
      >
        <summary>
          {chip && <TypeChip>{chip}</TypeChip>}
          <h3>{title}</h3>
          {figure && <span className={styles['figure']}>{figure}</span>}
        </summary>
        <div className={styles['content']}>
          {/* Records in it stand in lists of their own. */}
          <RecordListCtx value={null}>{(wasOpened || !isLate) && children}</RecordListCtx>
        </div>
      </details>
      {onRemove && (
        <div className={styles['remove']}>
          <Button
            small
            title={removeTip}
            aria-label={removeLabel}
            onClick={({ currentTarget }) =>
              list ? list.remove(currentTarget, name, onRemove) : onRemove()
            }
          >
            Remove
          </Button>
        </div>
      )}
    </div>
  );
}
