import { useRef } from 'react';
import { KestrixModal } from '#planner-ui/dialogs/adviserDialogs.tsx';
import { DialogActions } from '#planner-ui/dialogs/Modal.tsx';
import { formatKestrixDateTimeLong } from '#planner-ui/explain/times.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Facts } from '#planner-ui/kit/Facts.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import type {
  ExportReceipt,
  RestoreReceiptAnswer,
  VerificationReceipt,
} from '#window-bridge/library/completeBackupsApi.ts';

export type CompleteBackupReceipt =
  | { readonly kind: 'export'; readonly receipt: ExportReceipt }
  | { readonly kind: 'verification'; readonly receipt: VerificationReceipt }
  | { readonly kind: 'restore'; readonly receipt: RestoreReceiptAnswer };

interface CompleteBackupReceiptDialogProps {
  readonly shown: CompleteBackupReceipt;
  readonly onClose: () => void;
}

/**
 * Shows the id, checksum and date of a backup that was made, checked or restored, so that people
 * can write them down.
 */
export function CompleteBackupReceiptDialog({ shown, onClose }: CompleteBackupReceiptDialogProps) {
  const close = useRef<HTMLButtonElement>(null);
  const { title, sentence } = TEXTS[shown.kind];
  const { exportId, manifestSha256, purpose } = shown.receipt;
  const createdAt =
    shown.kind === 'restore' ? shown.receipt.archiveCreatedAtUtc : shown.receipt.createdAtUtc;
  return (
    <KestrixModal label={title} width={720} initialFocus={close} onClose={onClose}>
      <h2>{title}</h2>
      <p>{sentence}</p>
      <Facts
        items={[
          { term: 'Export ID', value: <code>{exportId}</code> },
          { term: 'Manifest SHA-256', value: <code>{manifestSha256}</code> },
          { term: 'Purpose', value: <code>{purpose}</code> },
          { term: 'Archive created', value: formatKestrixDateTimeLong(createdAt) },
        ]}
      />
      {shown.kind === 'restore' && <Restored receipt={shown.receipt} />}
      <DialogActions>
        <Button ref={close} kind="main" onClick={onClose}>
          Close
        </Button>
      </DialogActions>
    </KestrixModal>
  );
}

function Restored({ receipt }: { readonly receipt: RestoreReceiptAnswer }) {
  return (
    <>
      <Notice kind="info">{receipt.recoveryPointStatement}</Notice>
      <p>{restoredText(receipt)}</p>
      {receipt.warningCode && (
        <div role="alert">
          <Notice kind="warn">
            The restore receipt could not be saved ({receipt.warningCode}).
          </Notice>
        </div>
      )}
    </>
  );
}

function restoredText({
  equations,
  conflicts,
  quarantines,
  decryptTested,
}: RestoreReceiptAnswer): string {
  const inserted = equations.reduce((sum, equation) => sum + equation.inserted, 0);
  return [
    `Restored ${inserted} record(s)`,
    conflicts > 0 && `; ${conflicts} conflict(s) kept local`,
    quarantines > 0 && `; ${quarantines} record(s) quarantined`,
    `. ${decryptTested} value(s) decrypt-tested.`,
  ]
    .filter(Boolean)
    .join('');
}

const TEXTS = {
  export: {
    title: 'Complete export receipt',
    sentence: 'The complete export was saved and verified.',
  },
  verification: {
    title: 'Backup verification receipt',
    sentence: 'The backup matches its checksums and counts.',
  },
  restore: {
    title: 'Complete restore receipt',
    sentence: 'The complete backup was restored.',
  },
} as const;
