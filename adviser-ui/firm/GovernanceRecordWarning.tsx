import type { ReactNode } from 'react';
import { Notice } from '#planner-ui/kit/Notice.tsx';

interface GovernanceRecordWarningProps {
  /** How many changes of AI access are known to be missing from the audit ledger. */
  readonly count: number;
  readonly action?: ReactNode;
}

/**
 * Warns that changes of AI access are missing from the audit ledger, so that the firm can note them
 * in its own files.
 */
export function GovernanceRecordWarning({ count, action }: GovernanceRecordWarningProps) {
  if (count === 0) return null;
  const what = count === 1 ? 'One change' : `${count} changes`;
  return (
    <Notice kind="warn" action={action}>
      <strong>{what} of AI access could not be recorded in your firm’s audit ledger.</strong> Note
      in your own files which app was allowed to read client households, or got a new credential.
    </Notice>
  );
}
