import type { ReviewQueueItemSummary } from '#archive-parser/records/monitoring/reviewQueueValidity.ts';
import { ButtonLink } from '#planner-ui/kit/Button.tsx';
import { EmptyState } from '#planner-ui/kit/EmptyState.tsx';
import { StatusPill } from '#planner-ui/kit/StatusPill.tsx';
import { type GridColumn, RowsGrid } from '../RowsGrid.tsx';
import { shortDay } from '../shortDay.ts';
import { urgencyPill } from '../urgencyPill.ts';
import styles from './ReviewQueue.module.css';
import {
  confidenceOf,
  isActionable,
  type ReviewQueueSort,
  type SortDirection,
  severityOf,
} from './reviewQueueFilters.ts';
import { CONFIDENCE_LABELS, STATUS_LABELS, VALIDITY_LABELS } from './reviewQueueTexts.ts';

interface ReviewQueueListProps {
  readonly items: readonly ReviewQueueItemSummary[];
  readonly isRead: boolean;
  readonly unreadable: string | null;
  readonly hasFindings: boolean;
  readonly openId: string | null;
  readonly onOpen: (id: string) => void;
  readonly sort: ReviewQueueSort | null;
  readonly direction: SortDirection;
  readonly onSort: (requested: ReviewQueueSort) => void;
}

interface QueueColumn {
  readonly key: ReviewQueueSort;
  readonly title: string;
  readonly width?: number;
  readonly cell: GridColumn<ReviewQueueItemSummary>['cell'];
}

const COLUMNS: readonly QueueColumn[] = [
  { key: 'urgency', title: 'Urgency', width: 92, cell: (item) => <Urgency item={item} /> },
  {
    key: 'client',
    title: 'Client',
    width: 182,
    cell: (item) => {
      const work = workOf(item);
      return (
        <>
          <strong className={styles['name']}>{item.clientName || item.clientId}</strong>
          {work && <span className={styles['work']}>{work}</span>}
        </>
      );
    },
  },
  { key: 'detector', title: 'Finding', cell: titleOf },
  {
    key: 'confidence',
    title: 'Confidence',
    width: 86,
    cell: (item) => {
      const confidence = confidenceOf(item);
      return confidence ? CONFIDENCE_LABELS[confidence] : '—';
    },
  },
  { key: 'review-date', title: 'Review', width: 76, cell: (item) => shortDay(item.reviewDate) },
  { key: 'screened', title: 'Scanned', width: 76, cell: (item) => shortDay(item.screenedAtIso) },
];

export function ReviewQueueList({
  items,
  isRead,
  unreadable,
  hasFindings,
  openId,
  onOpen,
  sort,
  direction,
  onSort,
}: ReviewQueueListProps) {
  if (unreadable !== null) return <EmptyState>{unreadable}</EmptyState>;
  if (isRead && items.length === 0) {
    return hasFindings ? (
      <EmptyState>No findings match these filters.</EmptyState>
    ) : (
      <EmptyState
        action={
          <ButtonLink small to="/scan">
            Scan households
          </ButtonLink>
        }
      >
        What scans find in the plans of your clients waits here.
      </EmptyState>
    );
  }
  return (
    <RowsGrid
      label="Findings"
      rows={items}
      rowKey={({ id }) => id}
      rowHeight={42}
      openKey={openId}
      onOpen={({ id }) => onOpen(id)}
      isQuiet={(item) => !isActionable(item)}
      columns={COLUMNS.map(({ title, ...column }) => {
        const order = sort === column.key ? direction : 'none';
        return {
          ...column,
          sort: order,
          head: <SortHeader label={title} order={order} onPress={() => onSort(column.key)} />,
        };
      })}
    />
  );
}

interface SortHeaderProps {
  readonly label: string;
  readonly order: SortDirection | 'none';
  readonly onPress: () => void;
}

function SortHeader({ label, order, onPress }: SortHeaderProps) {
  return (
    <button type="button" className={styles['sort']} onClick={onPress}>
      {label}
      {order !== 'none' && (
        <span>
          {' '}
          {order === 'ascending' ? '↑' : '↓'} {order}
        </span>
      )}
    </button>
  );
}

/** Only findings that need attention now have a colored background. The others stay plain. */
function Urgency({ item }: { readonly item: ReviewQueueItemSummary }) {
  const { label, tone } = urgencyPill(severityOf(item));
  if (tone === 'muted' || !isActionable(item)) return label;
  return <StatusPill tone={tone}>{label}</StatusPill>;
}

/** The id of the heading that names the open finding. */
export const FINDING_TITLE_ID = 'review-queue-finding';

export function titleOf({ card }: ReviewQueueItemSummary): string {
  return card.state === 'valid' ? card.title : 'This finding cannot be shown';
}

/**
 * Says how the work on a finding stands: "In review, Ann". Empty for a current, open finding that
 * is neither snoozed nor assigned.
 */
function workOf({
  status,
  assignee,
  isSnoozed,
  snoozedUntil,
  validity,
}: ReviewQueueItemSummary): string {
  const isOver = status === 'resolved' || status === 'dismissed';
  return [
    status !== 'open' && STATUS_LABELS[status],
    !isOver && isSnoozed && `Snoozed until ${shortDay(snoozedUntil)}`,
    !isOver && validity.state !== 'current' && VALIDITY_LABELS[validity.state],
    assignee,
  ]
    .filter(Boolean)
    .join(', ');
}
