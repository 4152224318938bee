import { Children, createContext, type ReactNode, useEffect, useState } from 'react';
import styles from './RecordList.module.css';
import { RemovedLine } from './RemovedLine.tsx';
import { useListRemovals } from './removals.ts';

interface RecordListProps {
  /** Names the list, so that what was removed from it can be put back there. */
  readonly path: string;
  /** Whether records start folded even if there are only a few, because each is long. */
  readonly startsFolded?: boolean;
  /** One element for each record. */
  readonly children: ReactNode;
}

interface ListOfRecord {
  readonly path: string;
  readonly startsFolded: boolean;
  readonly remove: ReturnType<typeof useListRemovals>['remove'];
}

/** What a record knows of the list that it stands in. */
export const RecordListCtx = createContext<ListOfRecord | null>(null);

/**
 * The most records that start open. If a list has more when it is first shown, they would push each
 * other out of sight. So they start folded, except those with `startsOpen`.
 */
const MOST_OPEN = 3;

/**
 * A list of `Record`s. Inside a provider of `RemovalsCtx`, such as an open plan, a line takes the
 * place of the last removed one and lets the user put it back.
 */
export function RecordList({ path, startsFolded: isLong = false, children }: RecordListProps) {
  const records = Children.toArray(children);
  const { list, removed, remove, putBack } = useListRemovals(path);
  const [startsFolded, setStartsFolded] = useState(isLong || records.length > MOST_OPEN);
  // Records that are added later start open, because the user has to fill them in.
  useEffect(() => setStartsFolded(false), []);
  return (
    <RecordListCtx value={{ path, startsFolded, remove }}>
      <div ref={list} className={styles['list']}>
        {removed
          ? records.toSpliced(
              removed.at,
              0,
              <RemovedLine key="removed" name={removed.name} onPutBack={putBack} />,
            )
          : records}
      </div>
    </RecordListCtx>
  );
}
