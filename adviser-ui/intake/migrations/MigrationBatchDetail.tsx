import { Link, useSearchParams } from 'react-router';
import { NoticeBar } from '#planner-ui/kit/NoticeBar.tsx';
import { FootLine, PaneFoot } from '#planner-ui/kit/PaneFoot.tsx';
import { useOpenInAddress } from '#planner-ui/kit/useOpenInAddress.ts';
import { Pane, Workbench } from '#planner-ui/kit/Workbench.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { BatchEntryCard } from './BatchEntryCard.tsx';
import { BatchEntryList } from './BatchEntryList.tsx';
import { BatchReports } from './BatchReports.tsx';
import { CompleteBatch } from './CompleteBatch.tsx';
import { DeleteBatch } from './DeleteBatch.tsx';
import styles from './migrations.module.css';
import { batchName, progressOf } from './migrationTexts.ts';
import { UnreadBatch } from './UnreadBatch.tsx';
import { useMigrationBatch } from './useMigrationBatch.ts';

interface MigrationBatchDetailProps {
  readonly batchId: string;
  readonly desktop: DesktopApi;
}

/** One batch: the state of each household, and what is left to do for the open one. */
export function MigrationBatchDetail({ batchId, desktop }: MigrationBatchDetailProps) {
  const open = useMigrationBatch(batchId, desktop);
  const { batch, plans, notice, tell } = open;
  const [query, setQuery] = useSearchParams();
  const [addressedId, openEntry] = useOpenInAddress(query.get('entry'), (entry) =>
    setQuery(entry === null ? {} : { entry }, { replace: true }),
  );
  if (!batch) return <UnreadBatch open={open} />;
  const { entries } = batch;
  const entry = entries.find(({ id }) => id === addressedId) ?? entries[0];
  return (
    <Workbench left="rows">
      <Pane
        label="Households"
        head={
          <div className={styles['heading']}>
            <Link to="/intake/migrations">Migration batches</Link>
            <h1>{batchName(batch)}</h1>
          </div>
        }
        foot={
          <PaneFoot>
            <FootLine says={progressOf(batch)}>
              <BatchReports batch={batch} open={open} />
              {batch.completedAtIso === undefined && <DeleteBatch open={open} />}
            </FootLine>
          </PaneFoot>
        }
      >
        <BatchEntryList
          entries={entries}
          plans={plans}
          openId={entry?.id ?? null}
          onOpen={openEntry}
        />
      </Pane>
      {entry && (
        <BatchEntryCard
          key={entry.id}
          batch={batch}
          entry={entry}
          open={open}
          desktop={desktop}
          foot={
            <PaneFoot>
              <NoticeBar notice={notice} onDismiss={() => tell(null)} />
              <CompleteBatch batch={batch} open={open} desktop={desktop} />
            </PaneFoot>
          }
        />
      )}
    </Workbench>
  );
}
