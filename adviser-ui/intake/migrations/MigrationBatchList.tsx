import { useState } from 'react';
import { Link, useNavigate } from 'react-router';
import type { MigrationBatch } from '#archive-parser/records/intake/migrationBatchBody.ts';
import { EmptyState } from '#planner-ui/kit/EmptyState.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import { StatusPill } from '#planner-ui/kit/StatusPill.tsx';
import { Pane, Workbench } from '#planner-ui/kit/Workbench.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { type GridColumn, RowsGrid } from '../../monitoring/RowsGrid.tsx';
import { shortDay } from '../../monitoring/shortDay.ts';
import styles from './migrations.module.css';
import { batchName, progressOf } from './migrationTexts.ts';
import { NewBatchCard } from './NewBatchCard.tsx';
import { useMigrationBatches } from './useMigrationBatches.ts';

const COLUMNS: readonly GridColumn<MigrationBatch>[] = [
  { key: 'batch', head: 'Batch', cell: (batch) => <strong>{batchName(batch)}</strong> },
  {
    key: 'households',
    head: 'Households',
    cell: (batch) => (batch.corrupted ? 'This batch cannot be read' : progressOf(batch)),
  },
  {
    key: 'state',
    head: 'State',
    width: 160,
    cell: ({ corrupted, completedAtIso }) => {
      if (corrupted) return <StatusPill tone="bad">Unreadable</StatusPill>;
      return completedAtIso === undefined ? 'Open' : `Completed ${shortDay(completedAtIso)}`;
    },
  },
];

/** All batches, and the form for a new one. */
export function MigrationBatchList({ desktop }: { readonly desktop: DesktopApi }) {
  const navigate = useNavigate();
  const lists = useMigrationBatches(desktop);
  const [marked, setMarked] = useState<string | null>(null);
  const batches = lists === 'failed' ? null : lists?.batches;
  const open = batches?.filter(({ completedAtIso }) => completedAtIso === undefined).length;
  return (
    <Workbench left="rows">
      <Pane
        label="Migration batches"
        head={
          <div className={styles['heading']}>
            <Link to="/intake">Client intake</Link>
            <h1>Migration batches</h1>
          </div>
        }
        foot={batches && `${open} open, ${batches.length} in all`}
      >
        {lists === 'failed' && (
          <div role="alert">
            <Notice kind="bad">
              The migration batches could not be read. Reopen the library and try again.
            </Notice>
          </div>
        )}
        {batches?.length === 0 && (
          <EmptyState>
            When households come over from another planner, a batch shows who has agreed and whose
            plan is done. There is none yet.
          </EmptyState>
        )}
        {batches && batches.length > 0 && (
          <RowsGrid
            label="Migration batches"
            columns={COLUMNS}
            rows={batches}
            rowKey={({ id }) => id}
            rowHeight={42}
            openKey={marked}
            onOpen={({ id }) => setMarked(id)}
            onEnter={({ id }) => navigate(`/intake/migrations/${id}`)}
            isQuiet={({ completedAtIso }) => completedAtIso !== undefined}
          />
        )}
      </Pane>
      {lists && lists !== 'failed' && (
        <NewBatchCard desktop={desktop} sessions={lists.sessions} clients={lists.clients} />
      )}
    </Workbench>
  );
}
