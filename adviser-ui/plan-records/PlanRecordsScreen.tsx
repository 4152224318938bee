/*
 * Lists plan records under four filters: client, plan, status and whether they await the acting
 * adviser. The client and plan start from the address and follow it when it changes, while the
 * controls change local state only. The visible rows are worked out afresh on each render from the
 * lists and the filters, and the table, the count in the foot and the export share that one
 * result. A refusal from the lists takes the place of the count and of the message for no matches.
 */
import { useEffect, useState } from 'react';
import { useSearchParams } from 'react-router';
import { PLAN_RECORD_STATUSES } from '#archive-parser/records/planRecords/planRecordChecks.ts';
import { Button, ButtonLink } from '#planner-ui/kit/Button.tsx';
import { EmptyState } from '#planner-ui/kit/EmptyState.tsx';
import { FilterSelect } from '#planner-ui/kit/FilterSelect.tsx';
import { NoticeBar } from '#planner-ui/kit/NoticeBar.tsx';
import { SearchSelect } from '#planner-ui/kit/SearchSelect.tsx';
import { Pane, Workbench } from '#planner-ui/kit/Workbench.tsx';
import { choicesByName, planChoices } from '../library/libraryChoices.ts';
import { exportPlanRecords } from './exportPlanRecords.ts';
import styles from './PlanRecordsScreen.module.css';
import { RecordsTable } from './RecordsTable.tsx';
import { type RecordFilters, recordVisualLabel, visiblePlanRecords } from './recordPresentation.ts';
import type { RecordLists } from './useRecordLists.ts';

/**
 * Shown as a notice and not as a refusal, since the records themselves can still be listed.
 */
const LACKS_OWNERS =
  'The client and plan lists could not be read, so record owners may be missing.';

/** The list of plan records, for all clients. */
export function PlanRecordsScreen({ lists }: { readonly lists: RecordLists }) {
  const { records, clients, plans, settings, acting, isRead, refusal, lacksOwners } = lists;
  const [query] = useSearchParams();
  // A missing parameter becomes the empty string, which is also the value of the 'All clients' and
  // 'All plans' options.
  const [clientId, planId] = [query.get('clientId') ?? '', query.get('planId') ?? ''];
  const [filters, setFilters] = useState<RecordFilters>({
    clientId,
    planId,
    status: '',
    awaitsMe: false,
  });
  const [notice, setNotice] = useState<string | null>(null);
  // The state above takes its starting value only once, so a link that changes the address while
  // this screen stays mounted has to be copied in here. Status and the approval checkbox keep
  // their values. Choices made in the selects do not write to the address, so they do not start
  // this effect and are not overwritten by it.
  useEffect(() => setFilters((set) => ({ ...set, clientId, planId })), [clientId, planId]);
  // Left out when the lists were refused, because the pane then shows that reason already. After
  // the adviser dismisses the notice it stays away until one of the two values changes.
  useEffect(() => {
    if (lacksOwners && !refusal) setNotice(LACKS_OWNERS);
  }, [lacksOwners, refusal]);

  // With nobody acting, the account passed on is null.
  const visible = visiblePlanRecords(records, filters, acting?.accountId ?? null, settings);
  // With a client chosen, only that client's plans are offered. Picking another client also clears
  // the plan in the same update: going from client A with plan P to client B gives B with '', so
  // no plan of A lingers as a filter that B's list does not offer.
  const offeredPlans =
    filters.clientId === ''
      ? planChoices(plans, clients)
      : choicesByName(plans.filter((plan) => plan.clientId === filters.clientId));
  // Exports the rows as filtered at the moment of the click. With 3 of 10 records visible, three
  // ids are passed and the message speaks of 3 record(s). An empty result leaves the present
  // notice as it is.
  const exportVisible = async () => {
    const text = await exportPlanRecords(
      visible.map(({ id }) => id),
      (name) => `Exported ${visible.length} record(s) to ${name}.`,
    );
    if (text) setNotice(text);
  };

  return (
    <Workbench left="rows">
      <Pane
        label="Records"
        head={
          <div className={styles['head']}>
            <div className={styles['title']}>
              <h1>Records</h1>
              <p>
                Frozen plan results with a maker/approver chain. Opening a record never recalculates
                the historical model.
              </p>
            </div>
            <Button small disabled={visible.length === 0} onClick={exportVisible}>
              Export visible
            </Button>
            <ButtonLink small kind="main" to="/records/new">
              Capture record
            </ButtonLink>
            <fieldset className={styles['filters']} aria-label="Filters">
              <SearchSelect
                label="Client"
                options={[
                  { value: '', label: 'All clients' },
                  ...choicesByName(clients.filter((client) => !client.corrupted)),
                ]}
                value={filters.clientId}
                onCommit={(chosen) => setFilters({ ...filters, clientId: chosen, planId: '' })}
              />
              <SearchSelect
                label="Plan"
                options={[{ value: '', label: 'All plans' }, ...offeredPlans]}
                value={filters.planId}
                onCommit={(chosen) => setFilters({ ...filters, planId: chosen })}
              />
              <FilterSelect
                label="Status"
                options={[
                  { value: '', label: 'All statuses' },
                  ...PLAN_RECORD_STATUSES.map((status) => ({
                    value: status,
                    label: recordVisualLabel(status),
                  })),
                ]}
                value={filters.status}
                onCommit={(status) => setFilters({ ...filters, status })}
              />
              <label>
                <input
                  type="checkbox"
                  checked={filters.awaitsMe}
                  onChange={({ target }) => setFilters({ ...filters, awaitsMe: target.checked })}
                />
                Awaiting my approval
              </label>
            </fieldset>
          </div>
        }
        foot={
          <div className={styles['foot']}>
            <NoticeBar notice={notice} onDismiss={() => setNotice(null)} />
            {isRead && !refusal && `${visible.length} of ${records.length} record(s)`}
          </div>
        }
      >
        {refusal && <EmptyState>{refusal}</EmptyState>}
        {isRead && !refusal && visible.length === 0 && (
          <EmptyState>No records match these filters.</EmptyState>
        )}
        {visible.length > 0 && <RecordsTable records={visible} lists={lists} />}
      </Pane>
    </Workbench>
  );
}
