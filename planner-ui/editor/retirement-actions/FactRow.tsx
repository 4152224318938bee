import { type ReactNode, useId } from 'react';
import { Button } from '../../kit/Button.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { Record } from '../../kit/Record.tsx';
import { RecordList } from '../../kit/RecordList.tsx';
import styles from './FactRow.module.css';

interface FactRowProps {
  readonly title: string;
  readonly isOnRecord: boolean;
  /** Why the answer could not be recorded. */
  readonly issue: string | null;
  readonly recordLabel: string;
  readonly onRecord: () => void;
  readonly onRemove: () => void;
  /** Further questions, which depend on the recorded fact. */
  readonly below?: ReactNode;
  readonly children: ReactNode;
}

/**
 * A row for one fact that the user may state. Answers are stored in the plan only when the user
 * presses the button that records them.
 */
export function FactRow({
  title,
  isOnRecord,
  issue,
  recordLabel,
  onRecord,
  onRemove,
  below,
  children,
}: FactRowProps) {
  return (
    <RecordList path={useId()}>
      <Record
        chip={isOnRecord ? 'On record' : 'Not on record'}
        title={title}
        {...(isOnRecord && { onRemove })}
      >
        {children}
        <FactIssue issue={issue} />
        <div className={styles['record']}>
          <Button small onClick={onRecord}>
            {recordLabel}
          </Button>
        </div>
        {below}
      </Record>
    </RecordList>
  );
}

export function FactIssue({ issue }: { readonly issue: string | null }) {
  return <div role="alert">{issue && <Notice kind="bad">{issue}</Notice>}</div>;
}
