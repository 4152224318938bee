import { useParams } from 'react-router';
import type { SitePageProps } from '#planner-ui/routes/pageRecord.ts';
import { AsksWhoIsWorking } from '../../shell/AsksWhoIsWorking.tsx';
import { MigrationBatchDetail } from './MigrationBatchDetail.tsx';
import { MigrationBatchList } from './MigrationBatchList.tsx';

/**
 * The page for migration batches, each a group of households that come over from another planner
 * together. Shows all batches, or the one in the address.
 */
export function MigrationBatchScreen({ desktop }: Pick<SitePageProps, 'desktop'>) {
  const { batchId } = useParams();
  return (
    desktop && (
      <AsksWhoIsWorking adviser={desktop.adviser} title="Migration batches">
        {batchId === undefined ? (
          <MigrationBatchList desktop={desktop} />
        ) : (
          // The `key` starts a new component for each batch, so that no late answer for another
          // batch reaches it.
          <MigrationBatchDetail key={batchId} batchId={batchId} desktop={desktop} />
        )}
      </AsksWhoIsWorking>
    )
  );
}
