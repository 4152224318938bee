import { useRef } from 'react';
import { KestrixModal } from '#planner-ui/dialogs/adviserDialogs.tsx';
import { DialogActions } from '#planner-ui/dialogs/Modal.tsx';
import { formatKestrixDateTimeLong, formatUpdated } from '#planner-ui/explain/times.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import styles from './ImportConflictDialog.module.css';
import type { ConflictResolution, ImportConflict } from './planImport.ts';

export interface ConflictQuestion extends ImportConflict {
  readonly fileName: string;
  /** The name of the client who has `existing`, or "another client" if it is unknown. */
  readonly clientName: string;
  /** The number of this conflict, from 1 to `total`. */
  readonly place: number;
  readonly total: number;
  /** Why the user's last choice could not be carried out. Null if this is the first try. */
  readonly failure: string | null;
}

interface ImportConflictDialogProps {
  readonly question: ConflictQuestion;
  readonly onResolve: (resolution: ConflictResolution) => void;
  /** Skips this conflict and all that follow. */
  readonly onCancel: () => void;
}

/** Asks what to do with a plan in a file if the library already has a plan with its id. */
export function ImportConflictDialog({ question, onResolve, onCancel }: ImportConflictDialogProps) {
  const { incoming, existing, fileName, clientName, place, total, failure } = question;
  const keepBoth = useRef<HTMLButtonElement>(null);
  return (
    <KestrixModal label="Import conflict" width="720px" initialFocus={keepBoth} onClose={onCancel}>
      <h2>This plan already exists</h2>
      <p>
        {total > 1 && `Conflict ${place} of ${total}. `}
        An imported plan has the same identity as one already in your library. Choose what to do.
      </p>
      <div className={styles['sides']}>
        <Side
          title="Already in library"
          name={existing.name}
          place={`Under ${clientName}`}
          updatedAtIso={existing.updatedAtIso}
        />
        <Side
          title="Being imported"
          name={incoming.name}
          place={`From ${fileName}`}
          updatedAtIso={incoming.updatedAtIso}
        />
      </div>
      <div role="alert">{failure && <Notice kind="bad">{failure}</Notice>}</div>
      <DialogActions>
        {total > 1 && <Button onClick={onCancel}>Cancel remaining</Button>}
        <Button onClick={() => onResolve('skip')}>Skip</Button>
        <Button onClick={() => onResolve('replace')}>Replace</Button>
        <Button ref={keepBoth} kind="main" onClick={() => onResolve('keep-both')}>
          Keep both
        </Button>
      </DialogActions>
    </KestrixModal>
  );
}

interface SideProps {
  readonly title: string;
  readonly name: string;
  readonly place: string;
  readonly updatedAtIso: string;
}

function Side({ title, name, place, updatedAtIso }: SideProps) {
  return (
    <section className={styles['side']}>
      <h3>{title}</h3>
      <strong>{name}</strong>
      <span>{place}</span>
      <span title={formatKestrixDateTimeLong(updatedAtIso)}>
        Updated {formatUpdated(updatedAtIso)}
      </span>
    </section>
  );
}
