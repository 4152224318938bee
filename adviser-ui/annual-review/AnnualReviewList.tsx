import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { AnnualReviewSummary } from '#archive-parser/records/monitoring/annualReviewBody.ts';
import { EmptyState } from '#planner-ui/kit/EmptyState.tsx';
import { StatusPill } from '#planner-ui/kit/StatusPill.tsx';
import { Pane, Workbench } from '#planner-ui/kit/Workbench.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { type GridColumn, RowsGrid } from '../monitoring/RowsGrid.tsx';
import { FinalizedPill } from './FinalizedPill.tsx';
import { formatKestrixCivilDate } from './formatKestrixCivilDate.ts';
import { StartReviewCard } from './StartReviewCard.tsx';
import { type AnnualReviewLists, clientNameOf } from './useAnnualReviewLists.ts';

interface AnnualReviewListProps {
  readonly desktop: DesktopApi;
  readonly lists: AnnualReviewLists;
}

/** All annual reviews of the firm, and the form that starts a new one. */
export function AnnualReviewList({ desktop, lists }: AnnualReviewListProps) {
  const navigate = useNavigate();
  const [marked, setMarked] = useState<string | null>(null);
  const { reviews } = lists;
  const drafts = reviews?.filter(({ status }) => status === 'draft').length ?? 0;
  const columns: readonly GridColumn<AnnualReviewSummary>[] = [
    {
      key: 'client',
      head: 'Client',
      cell: ({ clientId }) => <strong>{clientNameOf(lists, clientId)}</strong>,
    },
    {
      key: 'template',
      head: 'Template',
      cell: ({ templateName, corrupted }) =>
        corrupted ? 'This review cannot be read' : templateName,
    },
    { key: 'owner', head: 'Owner', width: 116, cell: ({ owner }) => owner },
    {
      key: 'date',
      head: 'Review date',
      width: 110,
      cell: ({ reviewDate }) => formatKestrixCivilDate(reviewDate),
    },
    { key: 'status', head: 'Status', width: 196, cell: statusOf },
  ];
  return (
    <Workbench left="rows">
      <Pane
        label="Annual reviews"
        head={<h1>Annual reviews</h1>}
        foot={reviews && `${drafts} to finalize, ${reviews.length} in all`}
      >
        {reviews?.length === 0 ? (
          <EmptyState>
            A review goes through the checks of a template with one client, and keeps what came of
            them. There is none yet.
          </EmptyState>
        ) : (
          reviews && (
            <RowsGrid
              label="Annual reviews"
              columns={columns}
              rows={reviews}
              rowKey={({ id }) => id}
              rowHeight={42}
              openKey={marked}
              onOpen={({ id }) => setMarked(id)}
              onEnter={({ id }) => navigate(`/annual-review/${id}`)}
              isQuiet={({ status }) => status === 'finalized'}
            />
          )
        )}
      </Pane>
      <StartReviewCard desktop={desktop} lists={lists} />
    </Workbench>
  );
}

function statusOf({ corrupted, finalizedAtIso }: AnnualReviewSummary) {
  if (corrupted) return <StatusPill tone="bad">Unreadable</StatusPill>;
  return finalizedAtIso ? <FinalizedPill atIso={finalizedAtIso} /> : 'Draft';
}
