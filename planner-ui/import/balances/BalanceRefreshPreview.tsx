import { usePlan } from '../../form/planContext.ts';
import { Fold } from '../../kit/Fold.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { ReviewItems } from '../../kit/ReviewChecklist.tsx';
import { TakesFocus } from '../../kit/TakesFocus.tsx';
import { accountNameIn } from './accountMatching.ts';
import { BalanceRefreshTable } from './BalanceRefreshTable.tsx';
import styles from './balances.module.css';
import type { BrokerFile } from './readBrokerFile.ts';
import type { RefreshPreview } from './refreshPreview.ts';
import { reconciliationText } from './refreshReview.ts';
import type { BalanceRefresh } from './useBalanceRefresh.ts';

interface BalanceRefreshPreviewProps {
  readonly file: BrokerFile;
  readonly preview: RefreshPreview;
  readonly refresh: BalanceRefresh;
}

/** Shows what an open file would change in the plan, with notes to review. */
export function BalanceRefreshPreview({ file, preview, refresh }: BalanceRefreshPreviewProps) {
  const { plan } = usePlan();
  const { staleAccountIds, duplicateAccountIds, reconciliation, review } = preview;
  const namesOf = (ids: readonly string[]) => ids.map((id) => accountNameIn(plan, id)).join(', ');
  return (
    <>
      <TakesFocus>
        <div className={styles['table']}>
          <BalanceRefreshTable file={file} preview={preview} refresh={refresh} />
        </div>
      </TakesFocus>
      <p className={styles['note']}>
        Reconciliation: file total {reconciliationText(reconciliation, '→')}
      </p>
      {staleAccountIds.length > 0 && (
        <Notice kind="info">
          These plan accounts aren't in the file, so their balances stay as they are (going stale):{' '}
          {namesOf(staleAccountIds)}. Update them from their own broker download when you have it.
        </Notice>
      )}
      <div role="alert">
        {duplicateAccountIds.length > 0 && (
          <Notice kind="warn">
            Two rows are assigned to the same plan account ({namesOf(duplicateAccountIds)}). The
            second would silently overwrite the first, so nothing is applied. Assign each plan
            account at most once.
          </Notice>
        )}
      </div>
      <Fold
        title={`Review what was imported (${review.length})`}
        isSet={review.some(({ status }) => status === 'skipped')}
      >
        <ReviewItems items={review} />
      </Fold>
    </>
  );
}
