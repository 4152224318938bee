import type { FormEvent, ReactNode, RefObject } from 'react';
import { DialogActions, Modal } from '#planner-ui/dialogs/Modal.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Alert } from '../view/Alert.tsx';
import styles from './BaselineDialog.module.css';

/** Of every dialog that stores something. */
export interface StoringDialogProps {
  readonly isBusy: boolean;
  /** Why the last try was refused. What was entered stays. */
  readonly refusal: string | null;
  readonly onClose: () => void;
}

interface BaselineDialogProps extends StoringDialogProps {
  readonly title: string;
  readonly initialFocus?: RefObject<HTMLElement | null>;
  readonly confirmLabel: string;
  /** What its button says meanwhile. */
  readonly working: string;
  readonly isComplete: boolean;
  readonly onConfirm: () => void;
  /** Its fields. */
  readonly children: ReactNode;
}

/** Asks for what a baseline, or a plan that is made from one, needs. */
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
