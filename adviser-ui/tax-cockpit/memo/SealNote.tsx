import type { CpaMemoRecord } from '#archive-parser/records/taxRecords/cpaMemoBody.ts';
import { TakesFocus } from '#planner-ui/kit/TakesFocus.tsx';
import { FinalizedPill } from '../../annual-review/FinalizedPill.tsx';
import { formatKestrixCivilDate } from '../../annual-review/formatKestrixCivilDate.ts';
import styles from './MemoWorkbench.module.css';

interface SealNoteProps {
  readonly memo: CpaMemoRecord;
  /** Whether that has taken the place of the buttons, with one of them just pressed. */
  readonly isJustFinalized: boolean;
  /** Null of a memo that was drafted in this library. */
  readonly hasChecklist: boolean | null;
}

/** What of a memo can no longer change, and where it comes from. */
export function SealNote({ memo, isJustFinalized, hasChecklist }: SealNoteProps) {
  const { finalizedAtIso, finalizedBy, createdAtIso } = memo;
  return (
    <div className={styles['seal']}>
      {finalizedAtIso !== null ? (
        <TakesFocus isWanted={isJustFinalized}>
          <FinalizedPill atIso={finalizedAtIso} />
          <p>
            {finalizedBy !== null && `By ${finalizedBy}. `}This memo is a preserved record: nothing
            in it changes any more.
          </p>
        </TakesFocus>
      ) : (
        <p>
          All figures are sealed as they were on {formatKestrixCivilDate(createdAtIso)}. They never
          change.
        </p>
      )}
      {hasChecklist !== null && (
        <p>
          This memo came in with a restore.{' '}
          {hasChecklist
            ? 'The checklist that it was drafted from is in the library.'
            : 'The checklist that it was drafted from is not in the library.'}
        </p>
      )}
    </div>
  );
}
