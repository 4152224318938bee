import { useEffect, useMemo, useRef, useState } from 'react';
import { useNavigate, useParams } from 'react-router';
import type { ReviewQueueItemSummary } from '#archive-parser/records/monitoring/reviewQueueValidity.ts';
import { NoticeBar } from '#planner-ui/kit/NoticeBar.tsx';
import { PaneFoot } from '#planner-ui/kit/PaneFoot.tsx';
import { useOpenInAddress } from '#planner-ui/kit/useOpenInAddress.ts';
import { Pane, Workbench } from '#planner-ui/kit/Workbench.tsx';
import type { SitePageProps } from '#planner-ui/routes/pageRecord.ts';
import { AsksWhoIsWorking } from '../../shell/AsksWhoIsWorking.tsx';
import styles from './ReviewQueue.module.css';
import { ReviewQueueDecision } from './ReviewQueueDecision.tsx';
import { ReviewQueueDetail } from './ReviewQueueDetail.tsx';
import { ReviewQueueFilterBar } from './ReviewQueueFilterBar.tsx';
import { ReviewQueueFoot } from './ReviewQueueFoot.tsx';
import { ReviewQueueList } from './ReviewQueueList.tsx';
import {
  matchesReviewQueueFilters,
  NO_FILTERS,
  nextReviewQueueSort,
  type ReviewQueueSort,
  type SortDirection,
  sortCompare,
} from './reviewQueueFilters.ts';
import { type ReviewQueueApi, useReviewQueue } from './useReviewQueue.ts';

/**
 * Shows what scans have found, and the work on each finding. By default, the clients to call first
 * are at the top.
 */
export function ReviewQueueScreen({ desktop }: Pick<SitePageProps, 'desktop'>) {
  return (
    desktop && (
      <AsksWhoIsWorking adviser={desktop.adviser} title="Review queue">
        <ReviewQueueBench api={desktop.reviewQueue} />
      </AsksWhoIsWorking>
    )
  );
}

interface Order {
  readonly sort: ReviewQueueSort | null;
  readonly direction: SortDirection;
}

function ReviewQueueBench({ api }: { readonly api: ReviewQueueApi }) {
  const { itemId: addressedId = null } = useParams();
  const navigate = useNavigate();
  const [itemId, openItem] = useOpenInAddress(addressedId, (id) =>
    // The address is replaced, so that the Back button leaves the screen, however many findings the
    // user has opened.
    navigate(`/review-queue/${id}`, { replace: true }),
  );
  const queue = useReviewQueue(api, itemId);
  const { items, item, notice, tell } = queue;
  const [filters, setFilters] = useState(NO_FILTERS);
  const [{ sort, direction }, setOrder] = useState<Order>({ sort: null, direction: 'ascending' });
  /**
   * The open finding as it was when it was opened, or when the list was last filtered or sorted. It
   * decides the finding's place in the list. Otherwise a resolved finding would move down, and the
   * arrow keys would go on from there.
   */
  const [asOpened, setAsOpened] = useState(item);
  if (item?.id !== asOpened?.id) setAsOpened(item);
  const shown = useMemo(() => {
    const placed = (one: ReviewQueueItemSummary) => (one.id === asOpened?.id ? asOpened : one);
    return items
      .filter((one) => matchesReviewQueueFilters(placed(one), filters))
      .sort((a, b) => sortCompare(sort, direction, placed(a), placed(b)));
  }, [items, asOpened, filters, sort, direction]);
  const [isNext, setNext] = useState(false);
  const open = (id: string, comesNext = false) => {
    setNext(comesNext);
    openItem(id);
  };
  const place = shown.findIndex(({ id }) => id === itemId);

  const screen = useRef<HTMLDivElement>(null);
  const isOpen = item !== null;
  useEffect(() => {
    // In a narrow window, the card takes the place of the table, so it also gets the focus.
    const isTableHidden =
      screen.current?.querySelector('[role="grid"]')?.checkVisibility() === false;
    if (isOpen && isTableHidden) {
      screen.current?.querySelector<HTMLElement>('[data-card="true"]')?.focus();
    }
  }, [isOpen]);

  return (
    <div ref={screen} className={styles['screen']} data-open={isOpen}>
      <Workbench left="rows">
        <Pane
          label="Findings"
          head={
            <div className={styles['head']}>
              <h1>Review queue</h1>
              <ReviewQueueFilterBar
                items={items}
                filters={filters}
                onChange={(chosen) => {
                  setAsOpened(item);
                  setFilters(chosen);
                }}
              />
            </div>
          }
          foot={<ReviewQueueFoot api={api} queue={queue} shown={shown} />}
        >
          <ReviewQueueList
            items={shown}
            isRead={queue.isRead}
            unreadable={queue.unreadable}
            hasFindings={items.length > 0}
            openId={itemId}
            onOpen={open}
            sort={sort}
            direction={direction}
            onSort={(requested) => {
              setAsOpened(item);
              setOrder(nextReviewQueueSort(sort, direction, requested));
            }}
          />
        </Pane>
        <Pane
          label="Finding"
          isCard
          foot={
            <PaneFoot>
              <NoticeBar notice={notice} onDismiss={() => tell(null)} />
              {item && (
                <ReviewQueueDecision
                  key={item.id}
                  item={item}
                  change={queue.change}
                  position={place < 0 ? '' : `${place + 1} of ${shown.length}`}
                  nextId={shown[place + 1]?.id ?? null}
                  onNext={(id) => open(id, true)}
                  isNext={isNext}
                />
              )}
            </PaneFoot>
          }
        >
          {item ? (
            <ReviewQueueDetail key={item.id} item={item} api={api} queue={queue} />
          ) : (
            <p className={styles['none']}>Choose a finding to see what it rests on.</p>
          )}
        </Pane>
      </Workbench>
    </div>
  );
}
