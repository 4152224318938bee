import { useEffect, useRef } from 'react';
import { usePlan } from '../../form/planContext.ts';
import { Button } from '../../kit/Button.tsx';
import { Card } from '../../kit/Card.tsx';
import { FileButton } from '../../kit/FileButton.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { useWorkspaceReadOnly } from '../../plans/PlanStoreProvider.tsx';
import { useRefreshProtectionPending } from '../refreshProtection.tsx';
import { BalanceRefreshPreview } from './BalanceRefreshPreview.tsx';
import styles from './balances.module.css';
import { PreviousBalances } from './PreviousBalances.tsx';
import { useBalanceRefresh } from './useBalanceRefresh.ts';

/** Updates the balances of the open plan from a broker's file. */
export function UpdateBalancesPanel() {
  const { plan } = usePlan();
  const isPending = useRefreshProtectionPending();
  const isReadOnly = useWorkspaceReadOnly();
  if (isReadOnly) return null;
  // The key discards a file that was read for another plan, or before the protected accounts were
  // known.
  return <UpdateBalancesPanelBody key={`${isPending} ${plan.id}`} isPending={isPending} />;
}

function UpdateBalancesPanelBody({ isPending }: { readonly isPending: boolean }) {
  const refresh = useBalanceRefresh();
  const { file, preview, message, isInUse, snapshots } = refresh;
  const whyNot = isPending ? PENDING_EXPLANATION : undefined;
  const isBlocked = preview !== null && preview.duplicateAccountIds.length > 0;
  const chooser = useRef<HTMLButtonElement>(null);
  const isOpen = file !== null;
  useEffect(() => {
    // After a file is closed, moves the focus to the button that chooses a file, because the
    // buttons beside the file are gone.
    if (isInUse && !isOpen) chooser.current?.focus();
  }, [isInUse, isOpen]);
  return (
    <Card title="Update balances from a broker CSV" hint={HINT}>
      <div className={styles['parts']}>
        <PreviousBalances snapshots={snapshots} whyNot={whyNot} onRestore={refresh.restore} />
        <div role="status">
          {message && <Notice kind="info">{message}</Notice>}
          {whyNot && <Notice kind="info">{whyNot}</Notice>}
        </div>
        {file && preview ? (
          <div className={styles['parts']}>
            <BalanceRefreshPreview file={file} preview={preview} refresh={refresh} />
            <div className={styles['buttons']}>
              <Button
                kind="main"
                disabled={isBlocked}
                title={isBlocked ? DUPLICATE_EXPLANATION : undefined}
                onClick={refresh.apply}
              >
                Apply selected balances
              </Button>
              <Button onClick={() => refresh.close()}>Cancel</Button>
            </div>
          </div>
        ) : (
          <div>
            <FileButton
              ref={chooser}
              accept=".csv,text/csv"
              disabled={isPending}
              title={whyNot}
              onFile={refresh.read}
            >
              Choose broker CSV
            </FileButton>
          </div>
        )}
      </div>
    </Card>
  );
}

const HINT =
  'Download the positions/holdings CSV from Schwab, Fidelity, or Vanguard and refresh your account balances (and cost basis where the file has it) without retyping. Only balance and cost basis change. Your return, yield, contribution, and beneficiary settings are left alone. The file is read on this device only. To start a whole new plan from a file, use Import & migrate on the home screen.';

const PENDING_EXPLANATION =
  'Some balances of this plan may be protected, because an adviser set them by hand. That is still being looked up, so no file can be read yet.';
const DUPLICATE_EXPLANATION = 'Two rows are assigned to the same plan account.';
