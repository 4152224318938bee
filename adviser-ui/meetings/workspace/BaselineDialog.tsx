import type { FormEvent, ReactNode, RefObject } from 'react';
import { DialogActions, Modal } from '#planner-ui/dialogs/Modal.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Alert } from '../view/Alert.tsx';
import styles from './BaselineDialog.module.css';

/** The common properties of the dialogs that lock or copy a baseline. */
export interface StoringDialogProps {
  readonly isBusy: boolean;
  /** Why the last attempt was refused, or null. The dialog keeps what was entered. */
  readonly refusal: string | null;
  readonly onClose: () => void;
}

interface BaselineDialogProps extends StoringDialogProps {
  readonly title: string;
  readonly initialFocus?: RefObject<HTMLElement | null>;
  readonly confirmLabel: string;
  /** The label of the confirm button while the change is being stored. */
  readonly working: string;
  readonly isComplete: boolean;
  readonly onConfirm: () => void;
  readonly children: ReactNode;
}

/** A form for creating a baseline, or a plan from a baseline. */
export function BaselineDialog({
  title,
  initialFocus,
  confirmLabel,
  working,
  isComplete,
  isBusy,
  refusal,
  onConfirm,
  onClose,
  children,
}: BaselineDialogProps) {
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (isComplete) onConfirm();
  };
  return (
    <Modal title={title} {...(initialFocus && { initialFocus })} onClose={onClose}>
      <form className={styles['form']} onSubmit={submit}>
        {children}
        {refusal && <Alert>{refusal}</Alert>}
        <DialogActions>
          <Button onClick={onClose}>Cancel</Button>
          <Button
            kind="main"
            type="submit"
            working={working}
            isWorking={isBusy}
            disabled={!isComplete}
          >
            {confirmLabel}
          </Button>
        </DialogActions>
      </form>
    </Modal>
  );
}
