import type { CpaMemoRecord } from '#archive-parser/records/taxRecords/cpaMemoBody.ts';
import { TakesFocus } from '#planner-ui/kit/TakesFocus.tsx';
import { FinalizedPill } from '../../annual-review/FinalizedPill.tsx';
import { formatKestrixCivilDate } from '../../annual-review/formatKestrixCivilDate.ts';
import styles from './MemoWorkbench.module.css';

interface SealNoteProps {
  readonly memo: CpaMemoRecord;
  /**
   * Whether the memo was still a draft when this page was opened. Finalizing it here removes the
   * buttons, so this note then takes the focus.
   */
  readonly isJustFinalized: boolean;
  /**
   * Whether the checklist of a restored memo is in the library and readable. Null for a memo that
   * was drafted in this library.
   */
  readonly hasChecklist: boolean | null;
}

/** Says what can no longer change in a memo, and whether the memo came with a restore. */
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
