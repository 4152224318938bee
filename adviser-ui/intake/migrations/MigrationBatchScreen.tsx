import { useParams } from 'react-router';
import type { SitePageProps } from '#planner-ui/routes/pageRecord.ts';
import { AsksWhoIsWorking } from '../../shell/AsksWhoIsWorking.tsx';
import { MigrationBatchDetail } from './MigrationBatchDetail.tsx';
import { MigrationBatchList } from './MigrationBatchList.tsx';

/** Households who come over from another planner together: all batches, or the one that is open. */
export function MigrationBatchScreen({ desktop }: Pick<SitePageProps, 'desktop'>) {
  const { batchId } = useParams();
  return (
    desktop && (
      <AsksWhoIsWorking adviser={desktop.adviser} title="Migration batches">
        {batchId === undefined ? (
          <MigrationBatchList desktop={desktop} />
        ) : (
          // Each batch begins anew: no answer for another one can reach it.
          <MigrationBatchDetail key={batchId} batchId={batchId} desktop={desktop} />
        )}
      </AsksWhoIsWorking>
    )
  );
}
