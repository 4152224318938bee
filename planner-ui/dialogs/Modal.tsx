import { type CSSProperties, type ReactNode, type RefObject, useId } from 'react';
import styles from './Modal.module.css';
import { keepTabInside, useModalDialog } from './useModalDialog.ts';

interface ModalProps {
  readonly title: string;
  /** Null while the dialog must stay open, because something is still running. */
  readonly onClose: (() => void) | null;
  /** The dialog's greatest width. */
  readonly width?: CSSProperties['maxWidth'];
  readonly initialFocus?: RefObject<HTMLElement | null>;
  readonly children: ReactNode;
}

/**
 * A dialog that closes with Escape, its close button or a press beside it, unless `onClose` is
 * null.
 */
export function Modal({ title, onClose, width, initialFocus, children }: ModalProps) {
  const dialog = useModalDialog(initialFocus);
  const titleId = useId();
  return (
    <dialog
      ref={dialog}
      className={styles['dialog']}
      style={{ maxWidth: width }}
      aria-labelledby={titleId}
      tabIndex={-1}
      // With `closerequest`, the browser closes the dialog at the second Escape, even if `onCancel`
      // has prevented that at the first.
      closedby={onClose ? 'closerequest' : 'none'}
      onCancel={(event) => {
        event.preventDefault();
        onClose?.();
      }}
      onKeyDown={(event) => keepTabInside(event, event.currentTarget)}
      onMouseDown={({ target, currentTarget, detail }) => {
        // Only a press beside the panel has the dialog itself as its target. The second press of a
        // double click does not count, because it was meant for the button that opened the dialog.
        if (target === currentTarget && detail < 2) onClose?.();
      }}
    >
      <div className={styles['panel']}>
        <header className={styles['head']}>
          <h2 id={titleId}>{title}</h2>
          <button
            type="button"
            className={styles['close']}
            aria-label="Close dialog"
            disabled={!onClose}
            onClick={onClose ?? undefined}
          >
            ×
          </button>
        </header>
        <div className={styles['body']}>{children}</div>
      </div>
    </dialog>
  );
}

/** The buttons at the end of a dialog, the main one last. */
export function DialogActions({ children }: { readonly children: ReactNode }) {
  return <div className={styles['actions']}>{children}</div>;
}
