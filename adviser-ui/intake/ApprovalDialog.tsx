/*
 * Shows what approving an intake will do and passes the user's answer to the caller. The `kind` of
 * the approval decides both the text and the call: a new plan hands its prepared JSON to
 * `onApprove`, a refresh calls it without an argument. The dialog stores nothing and keeps no
 * state, so the caller has to set `isBusy` and close it.
 */
import type { FinalPlanNote } from '#archive-parser/records/intake/finalPlan.ts';
import type { IntakeCandidate } from '#archive-parser/records/intake/intakeSessionBody.ts';
import { DialogActions, Modal } from '#planner-ui/dialogs/Modal.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import styles from './IntakeReview.module.css';

/**
 * Check `kind` before reading `json` or `notes`, because a refresh has neither.
 */
export type Approval = { readonly planName: string } & (
  | { readonly kind: 'refresh' }
  | {
      readonly kind: 'new-plan';
      readonly json: string;
      /** Decisions that could not be carried out, each with the reason. */
      readonly notes: readonly FinalPlanNote[];
    }
);

interface ApprovalDialogProps {
  readonly approval: Approval;
  readonly clientName: string;
  /**
   * Used only to find the labels for the notes. A note whose candidate is not in this list appears
   * without a label.
   */
  readonly candidates: readonly IntakeCandidate[];
  readonly isBusy: boolean;
  /** Receives the new plan as JSON. A refresh passes nothing. */
  readonly onApprove: (json?: string) => void;
  readonly onClose: () => void;
}

/** Asks for a last confirmation before the intake creates or refreshes a plan. */
export function ApprovalDialog(props: ApprovalDialogProps) {
  const { approval, clientName, candidates, isBusy, onApprove, onClose } = props;
  const { kind, planName } = approval;
  // A refresh gets an empty list, so the warning below is left out.
  const notes = kind === 'new-plan' ? approval.notes : [];
  // While the approval runs, the modal gets null instead of a close handler and Cancel is
  // disabled, so neither can dismiss the dialog halfway. The notes use the candidate id as their
  // key, which requires at most one note per candidate.
  return (
    <Modal title="Approve this intake?" onClose={isBusy ? null : onClose}>
      <p>
        {kind === 'refresh'
          ? `The values that you have decided on go into “${planName}” of ${clientName}. Its version of today stays in the plan’s history.`
          : `${clientName} gets a new plan, “${planName}”.`}
      </p>
      {notes.length > 0 && (
        <Notice kind="warn">
          <p>Not all of it came out as decided:</p>
          <ul className={styles['notes']}>
            {notes.map(({ candidateId, message }) => (
              <li key={candidateId}>
                <strong>{candidates.find(({ id }) => id === candidateId)?.label}</strong>: {message}
              </li>
            ))}
          </ul>
        </Notice>
      )}
      <DialogActions>
        <Button onClick={onClose} disabled={isBusy}>
          Cancel
        </Button>
        <Button
          kind="main"
          working="Approving…"
          isWorking={isBusy}
          onClick={() => (kind === 'refresh' ? onApprove() : onApprove(approval.json))}
        >
          Approve
        </Button>
      </DialogActions>
    </Modal>
  );
}
