import type { ReactNode } from 'react';
import { Notice } from './Notice.tsx';
import styles from './NoticeBar.module.css';

interface NoticeBarProps {
  readonly notice: ReactNode;
  readonly onDismiss: () => void;
  readonly className?: string;
}

/**
 * Shows the last thing that happened on a page. The status element stays in the page even while
 * empty: screen readers announce only changes to elements that are already there.
 */
export function NoticeBar({ notice, onDismiss, className }: NoticeBarProps) {
  return (
    <div role="status" aria-atomic="true" className={className}>
      {notice && (
        <Notice
          kind="info"
          action={
            <button
              type="button"
              className={styles['dismiss']}
              aria-label="Dismiss notification"
              onClick={onDismiss}
            >
              ×
            </button>
          }
        >
          {notice}
        </Notice>
      )}
    </div>
  );
}
