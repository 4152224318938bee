/*
 * Asks for the name of a new baseline and reports the user's choice through callbacks. The parent
 * owns the name, the busy state and the error; typing goes up through `onName` and comes back as
 * `baselineName`. While a promotion runs, the input and the cancel button are disabled and the
 * modal gets no close handler.
 */
import { useRef } from 'react';
import { MAX_BASELINE_NAME_CHARS } from '#archive-parser/records/recordLimits.ts';
import { KestrixModal } from '#planner-ui/dialogs/adviserDialogs.tsx';
import { DialogActions } from '#planner-ui/dialogs/Modal.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { FieldShell } from '#planner-ui/kit/FieldShell.tsx';
import { Alert } from './Alert.tsx';

interface PromotionDialogProps {
  /**
   * The text exactly as typed. A name of blanks alone disables the main button, but the name is
   * not trimmed for the parent.
   */
  readonly baselineName: string;
  readonly isBusy: boolean;
  readonly error: string | null;
  /**
   * Has to update `baselineName`, because the input is controlled and would otherwise not show
   * what is typed.
   */
  readonly onName: (name: string) => void;
  readonly onClose: () => void;
  /**
   * Receives no name: the parent uses the one it already holds.
   */
  readonly onPromote: () => void;
}

/**
 * Turns an accepted scenario into a new locked baseline, with which later plans can be compared.
 */
export function PromotionDialog({
  baselineName,
  isBusy,
  error,
  onName,
  onClose,
  onPromote,
}: PromotionDialogProps) {
  // Handed to the modal as the element to focus first, so that the user can type at once.
  const name = useRef<HTMLInputElement>(null);
  return (
    <KestrixModal
      label="Promote accepted decision to a locked baseline"
      onClose={isBusy ? null : onClose}
      initialFocus={name}
    >
      <h2>Promote accepted decision</h2>
      <p>
        This creates a new immutable baseline from the exact captured scenario. The original locked
        baseline remains unchanged.
      </p>
      <FieldShell label="New baseline name">
        {(control) => (
          <input
            {...control}
            ref={name}
            maxLength={MAX_BASELINE_NAME_CHARS}
            disabled={isBusy}
            value={baselineName}
            onChange={({ target }) => onName(target.value)}
          />
        )}
      </FieldShell>
      {error && <Alert>{error}</Alert>}
      <DialogActions>
        <Button disabled={isBusy} onClick={onClose}>
          Cancel
        </Button>
        <Button
          kind="main"
          working="Promoting…"
          isWorking={isBusy}
          disabled={baselineName.trim() === ''}
          onClick={onPromote}
        >
          Create locked baseline
        </Button>
      </DialogActions>
    </KestrixModal>
  );
}
