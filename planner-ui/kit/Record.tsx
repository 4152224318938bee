import { type ReactNode, use, useId, useState } from 'react';
import { Button } from './Button.tsx';
import styles from './Record.module.css';
import { RecordListCtx } from './RecordList.tsx';
import { TypeChip } from './TypeChip.tsx';

interface RecordProps {
  /** A short text before the title, such as the record's kind. */
  readonly chip?: string;
  readonly title: string;
  /** A figure at the end of the title line, such as a balance. */
  readonly figure?: string;
  /**
   * The record's name for screen readers and in texts about its removal, if `title` alone would not
   * identify it.
   */
  readonly name?: string;
  /** The name of the remove button for screen readers. By default "Remove" and `name`. */
  readonly removeLabel?: string;
  readonly onRemove?: (() => void | Promise<void>) | undefined;
  /** A tooltip about the removal, such as where else the record disappears. */
  readonly removeTip?: string | undefined;
  /** What else goes with the record, shown in the title line before the remove button. */
  readonly removeNote?: string | undefined;
  /** Whether the record starts open even in a list whose records start folded. */
  readonly startsOpen?: boolean;
  /**
   * Renders the content only when the record is first opened. For content that is slow to draw and
   * contains no fields that could be invalid.
   */
  readonly isLate?: boolean;
  readonly children: ReactNode;
}

/** An item of a list, whose details open where it stands. */
export function Record({
  chip,
  title,
  name = title,
  removeLabel = `Remove ${name}`,
  figure,
  onRemove,
  removeTip,
  removeNote,
  startsOpen = false,
  isLate = false,
  children,
}: RecordProps) {
  const list = use(RecordListCtx);
  const removeNoteId = useId();
  // Keeps the first value. Otherwise the record would open as soon as `RecordList` lets later ones
  // start open.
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
          {removeNote && (
            <small id={removeNoteId} className={styles['removeNote']}>
              {removeNote}
            </small>
          )}
        </summary>
        {/* biome-ignore lint/a11y/useSemanticElements: a `fieldset` cannot be narrower than its content */}
        <div role="group" aria-label={name} className={styles['content']}>
          {/* Records inside this one belong to lists of their own, not to this record's list. */}
          <RecordListCtx value={null}>{(wasOpened || !isLate) && children}</RecordListCtx>
        </div>
      </details>
      {onRemove && (
        <div className={styles['remove']}>
          <Button
            small
            title={removeTip}
            aria-label={removeLabel}
            aria-describedby={removeNote && removeNoteId}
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
