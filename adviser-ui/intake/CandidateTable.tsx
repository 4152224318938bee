import type { IntakeSession } from '#archive-parser/records/intake/intakeSessionBody.ts';
import { CandidateRow } from './CandidateRow.tsx';
import styles from './CandidateTable.module.css';
import { candidateKey } from './intakeGlance.ts';
import { goToSameVerb } from './rowVerbs.ts';
import type { OpenIntake } from './useIntakeSession.ts';

/** A column without `width` takes the space that the others leave. */
const COLUMNS: readonly { readonly title: string; readonly width?: string }[] = [
  { title: 'Candidate' },
  { title: 'Target', width: '15.5%' },
  { title: 'Source', width: '12.5%' },
  { title: 'Confidence', width: '92px' },
  { title: 'Value', width: '15.5%' },
  { title: 'Decision', width: '204px' },
];

interface CandidateTableProps {
  readonly session: IntakeSession;
  readonly intake: OpenIntake;
  readonly openKey: string | null;
  readonly onOpen: (key: string) => void;
}

/**
 * The values proposed for the plan, each with its source, its confidence and the buttons to decide
 * on it.
 */
export function CandidateTable({ session, intake, openKey, onOpen }: CandidateTableProps) {
  const isClosed = session.status === 'closed';
  return (
    <div className={styles['candidates']}>
      <table className={styles['table']} aria-label="Candidates" data-closed={isClosed}>
        <thead>
          <tr>
            {COLUMNS.map(({ title, width }) => (
              <th key={title} scope="col" style={{ width }}>
                {title}
              </th>
            ))}
          </tr>
        </thead>
        <tbody onKeyDown={goToSameVerb}>
          {session.candidates.map((candidate) => {
            const key = candidateKey(candidate);
            return (
              <CandidateRow
                key={key}
                candidate={candidate}
                intake={intake}
                isReadOnly={isClosed}
                isOpen={key === openKey}
                onOpen={() => onOpen(key)}
              />
            );
          })}
        </tbody>
      </table>
    </div>
  );
}
