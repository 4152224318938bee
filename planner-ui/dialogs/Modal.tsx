import { type CSSProperties, type ReactNode, type RefObject, useId } from 'react';
import styles from './Modal.module.css';
import { keepTabInside, useModalDialog } from './useModalDialog.ts';

interface ModalProps {
  readonly title: string;
  readonly onClose: () => void;
  /** How wide it may become. */
  readonly width?: CSSProperties['maxWidth'];
  readonly initialFocus?: RefObject<HTMLElement | null>;
  readonly children: ReactNode;
}

/** A dialog that goes with Escape, its button, or a press beside it. */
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
      onCancel={(event) => {
        // Closed by its screen, so that it can still say no.
        event.preventDefault();
        onClose();
      }}
      onKeyDown={(event) => keepTabInside(event, event.currentTarget)}
      onMouseDown={({ target, currentTarget, detail }) => {
        // Only the veil is the dialog itself: all that can be seen lies in its panel. The second press
        // of a double click was meant for the button that opened the dialog.
        if (target === currentTarget && detail < 2) onClose();
      }}
    >
      <div className={styles['panel']}>
        <header className={styles['head']}>
          <h2 id={titleId}>{title}</h2>
          <button
            type="button"
            className={styles['close']}
            aria-label="Close dialog"
            onClick={onClose}
          >
            ×
          </button>
        </header>
        <div className={styles['body']}>{children}</div>
      </div>
    </dialog>
  );
}

/** The answers of a dialog, the one that goes on last. */
export function DialogActions({ children }: { readonly children: ReactNode }) {
  return <div className={styles['actions']}>{children}</div>;
}
