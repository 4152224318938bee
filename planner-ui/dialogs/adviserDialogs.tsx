import { type ReactNode, useId, useLayoutEffect, useRef, useState } from 'react';
import { Button } from '../kit/Button.tsx';
import { FieldShell } from '../kit/FieldShell.tsx';
import styles from './Modal.module.css';
import { DialogActions } from './Modal.tsx';
import { keepTabInside, useModalDialog } from './useModalDialog.ts';

interface KestrixModalProps {
  readonly label: string;
  readonly onClose: () => void;
  /** Headed by an `h2`, which then names the dialog. */
  readonly children: ReactNode;
}

/** A dialog that only its own buttons and Escape close. Its caller writes all of it. */
export function KestrixModal({ label, onClose, children }: KestrixModalProps) {
  const dialog = useModalDialog();
  const headingId = useId();
  useLayoutEffect(() => {
    const heading = dialog.current?.querySelector('h2');
    if (!heading) return;
    heading.id ||= headingId;
    dialog.current?.setAttribute('aria-labelledby', heading.id);
  }, [dialog, headingId]);
  return (
    <dialog
      ref={dialog}
      className={styles['dialog']}
      aria-label={label}
      tabIndex={-1}
      onCancel={(event) => {
        event.preventDefault();
        onClose();
      }}
      onKeyDown={(event) => keepTabInside(event, event.currentTarget)}
    >
      <div className={`${styles['panel']} ${styles['bare']}`}>{children}</div>
    </dialog>
  );
}

interface ConfirmModalProps extends KestrixModalProps {
  readonly title: string;
  readonly confirmLabel: string;
  readonly danger?: boolean;
  readonly confirmDisabled?: boolean;
  readonly confirmTitle?: string;
  readonly autoFocusCancel?: boolean;
  readonly onConfirm: () => void;
}

export function ConfirmModal({
  label,
  title,
  confirmLabel,
  danger = true,
  confirmDisabled = false,
  confirmTitle,
  autoFocusCancel = true,
  onConfirm,
  onClose,
  children,
}: ConfirmModalProps) {
  return (
    <KestrixModal label={label} onClose={onClose}>
      <h2>{title}</h2>
      <div>{children}</div>
      <DialogActions>
        <Button autoFocus={autoFocusCancel} onClick={onClose}>
          Cancel
        </Button>
        <Button
          kind={danger ? 'destructive' : 'main'}
          disabled={confirmDisabled}
          title={confirmTitle}
          onClick={onConfirm}
        >
          {confirmLabel}
        </Button>
      </DialogActions>
    </KestrixModal>
  );
}

interface TextEntryModalProps extends Omit<KestrixModalProps, 'children'> {
  readonly title: string;
  readonly fieldLabel: string;
  readonly confirmLabel: string;
  readonly danger?: boolean;
  readonly initialValue?: string;
  readonly description?: ReactNode;
  /** Takes the text without the blanks around it. */
  readonly onConfirm: (text: string) => void;
}

export function TextEntryModal({
  label,
  title,
  fieldLabel,
  confirmLabel,
  danger = false,
  initialValue = '',
  description,
  onConfirm,
  onClose,
}: TextEntryModalProps) {
  const [text, setText] = useState(initialValue);
  const entry = useRef<HTMLTextAreaElement>(null);
  useLayoutEffect(() => entry.current?.focus(), []);
  return (
    <KestrixModal label={label} onClose={onClose}>
      <h2>{title}</h2>
      {description && <div>{description}</div>}
      <FieldShell label={fieldLabel}>
        {(control) => (
          <textarea
            {...control}
            ref={entry}
            value={text}
            onChange={({ target }) => setText(target.value)}
          />
        )}
      </FieldShell>
      <DialogActions>
        <Button onClick={onClose}>Cancel</Button>
        <Button
          kind={danger ? 'destructive' : 'main'}
          disabled={text.trim() === ''}
          onClick={() => onConfirm(text.trim())}
        >
          {confirmLabel}
        </Button>
      </DialogActions>
    </KestrixModal>
  );
}
