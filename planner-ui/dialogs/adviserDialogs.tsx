/*
 * Provides dialogs whose content comes from the caller, and two ready-made ones built on the same
 * shell: a yes-or-no question and a text entry. The shell handles focus, Escape and the accessible
 * name. None of them closes itself: they report through `onClose` and `onConfirm`, and stay open
 * until the caller stops rendering them.
 */
import {
  type CSSProperties,
  type ReactNode,
  type RefObject,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { Button } from '../kit/Button.tsx';
import { FieldShell } from '../kit/FieldShell.tsx';
import styles from './Modal.module.css';
import { DialogActions } from './Modal.tsx';
import { keepTabInside, useModalDialog } from './useModalDialog.ts';

interface KestrixModalProps {
  readonly label: string;
  /** Null while the dialog must stay open, because something is still running. */
  readonly onClose: (() => void) | null;
  /** The dialog's greatest width. */
  readonly width?: CSSProperties['maxWidth'];
  /**
   * Allows an explicit `undefined`, which `ConfirmModal` passes when Cancel should not get the
   * focus.
   */
  readonly initialFocus?: RefObject<HTMLElement | null> | undefined;
  /** The whole content. If it has an `h2`, this names the dialog in place of `label`. */
  readonly children: ReactNode;
}

/** A dialog that a press beside it does not close. The caller provides all of its content. */
export function KestrixModal({ label, onClose, width, initialFocus, children }: KestrixModalProps) {
  const dialog = useModalDialog(initialFocus);
  const headingId = useId();
  // Names the dialog by its heading before the browser paints. `aria-labelledby` takes precedence
  // over `aria-label`, so `label` counts only without a heading. The effect does not depend on
  // `children`, so the `h2` has to be there at the first render.
  useLayoutEffect(() => {
    const heading = dialog.current?.querySelector('h2');
    if (!heading) return;
    // Keeps an id that the caller has set, because other elements may refer to it. A heading
    // without one has an empty string here, which `||=` replaces.
    heading.id ||= headingId;
    dialog.current?.setAttribute('aria-labelledby', heading.id);
  }, [dialog, headingId]);
  return (
    <dialog
      ref={dialog}
      className={styles['dialog']}
      style={{ maxWidth: width }}
      aria-label={label}
      tabIndex={-1}
      // With `closerequest`, the browser closes the dialog at the second Escape, even if `onCancel`
      // has prevented that at the first.
      closedby={onClose ? 'closerequest' : 'none'}
      onCancel={(event) => {
        // Stops the browser from closing the element by itself, which would leave it closed while
        // React still renders it. With `onClose` null, the request has no effect.
        event.preventDefault();
        onClose?.();
      }}
      onKeyDown={(event) => keepTabInside(event, event.currentTarget)}
    >
      <div className={`${styles['panel']} ${styles['bare']}`}>{children}</div>
    </dialog>
  );
}

/**
 * `onClose` is declared anew without null, so this dialog can be left at any time.
 */
interface ConfirmModalProps extends Omit<KestrixModalProps, 'width' | 'initialFocus' | 'onClose'> {
  readonly onClose: () => void;
  readonly title: string;
  readonly confirmLabel: string;
  readonly danger?: boolean;
  readonly confirmDisabled?: boolean;
  readonly confirmTitle?: string;
  readonly autoFocusCancel?: boolean;
  readonly onConfirm: () => void;
}

/**
 * By default this treats the action as destructive and puts the focus on Cancel, so that pressing
 * Enter at once does no harm. Confirming calls only `onConfirm`; the caller must also remove the
 * dialog if it is to go away.
 */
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
  const cancel = useRef<HTMLButtonElement>(null);
  return (
    <KestrixModal
      label={label}
      onClose={onClose}
      initialFocus={autoFocusCancel ? cancel : undefined}
    >
      <h2>{title}</h2>
      <div>{children}</div>
      <DialogActions>
        <Button ref={cancel} onClick={onClose}>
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

/**
 * `children` is left out too, because the dialog builds its content from the other properties.
 */
interface TextEntryModalProps
  extends Omit<KestrixModalProps, 'width' | 'initialFocus' | 'onClose' | 'children'> {
  readonly onClose: () => void;
  readonly title: string;
  readonly fieldLabel: string;
  readonly confirmLabel: string;
  readonly danger?: boolean;
  readonly initialValue?: string;
  readonly description?: ReactNode;
  /** Receives the text without spaces at its ends. */
  readonly onConfirm: (text: string) => void;
}

/**
 * Asks for a text that must not be blank. Two spaces keep the confirming button disabled, and "
 * Moved " is passed on as "Moved". As with `ConfirmModal`, confirming does not close the dialog.
 */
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
  // `initialValue` is read at the first render only. A later change to it does not replace what
  // the user has typed.
  const [text, setText] = useState(initialValue);
  const entry = useRef<HTMLTextAreaElement>(null);
  return (
    <KestrixModal label={label} onClose={onClose} initialFocus={entry}>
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
