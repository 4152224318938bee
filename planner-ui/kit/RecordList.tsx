import { Children, createContext, type ReactNode, useEffect, useState } from 'react';
import styles from './RecordList.module.css';
import { RemovedLine } from './RemovedLine.tsx';
import { useListRemovals } from './removals.ts';

interface RecordListProps {
  /** Names the list, so that what was removed from it can be put back there. */
  readonly path: string;
  /** Also where there are few, since each is long. */
  readonly startsFolded?: boolean;
  /** A `Record` each. */
  readonly children: ReactNode;
}

interface ListOfRecord {
  readonly path: string;
  readonly startsFolded: boolean;
  readonly remove: ReturnType<typeof useListRemovals>['remove'];
}

/** What a record knows of the list that it stands in. */
export const RecordListCtx = createContext<ListOfRecord | null>(null);

/** More would hide each other. */
const MOST_OPEN = 3;

/** Records below each other. */
export function RecordList({ path, startsFolded: isLong = false, children }: RecordListProps) {
  const records = Children.toArray(children);
  const { list, removed, remove, putBack } = useListRemovals(path);
  const [startsFolded, setStartsFolded] = useState(isLong || records.length > MOST_OPEN);
  // Whatever is added later is there to be filled in.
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
