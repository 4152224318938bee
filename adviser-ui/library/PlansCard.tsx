import { type MouseEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { Link } from 'react-router';
import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import { useDialogs } from '#planner-ui/dialogs/plannerDialogs.tsx';
import { formatKestrixDateTimeLong, formatUpdated } from '#planner-ui/explain/times.ts';
import { Button, ButtonLink } from '#planner-ui/kit/Button.tsx';
import { Card } from '#planner-ui/kit/Card.tsx';
import { DataTable } from '#planner-ui/kit/DataTable.tsx';
import { EmptyState } from '#planner-ui/kit/EmptyState.tsx';
import { StatusPill } from '#planner-ui/kit/StatusPill.tsx';
import { setRefusedEdits } from '#planner-ui/workspace/unstoredEdits.ts';
import { newIntakeAddress } from '../intake/newIntakeAddress.ts';
import { clientLibrary } from './clientLibrary.ts';
import { PlanHistoryDialog } from './PlanHistoryDialog.tsx';
import styles from './PlansCard.module.css';
import { refusedDeletion } from './refusedDeletion.tsx';
import type { LibraryLists } from './useLibraryLists.ts';

interface PlansCardProps {
  readonly clientId: string;
  readonly plans: readonly PlanSummary[];
  readonly status: LibraryLists['plansStatus'];
  /** The id of the plan that a search has found. */
  readonly foundId: string | null;
  readonly tell: (notice: ReactNode) => void;
  readonly onChanged: () => void;
}

/** The plans of a household, and what can be done with each. */
export function PlansCard(props: PlansCardProps) {
  const { clientId, plans, status, foundId, tell, onChanged } = props;
  const { confirm, dialogs } = useDialogs();
  const [historyOf, setHistoryOf] = useState<PlanSummary | null>(null);

  /**
   * The card that gets the focus after a deletion, because the pressed button has gone with its
   * row. The card hands the focus on to a remaining plan, if there is one.
   */
  const goesOn = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs once the deleted row is gone
  useEffect(() => {
    goesOn.current?.focus();
    goesOn.current = null;
  }, [plans.length]);

  const remove = async ({ id, name }: PlanSummary, button: HTMLElement) => {
    const card = button.closest<HTMLElement>('[data-card="true"]');
    const isSure = await confirm({
      title: `Delete “${name}”?`,
      body: 'The plan goes from the library, with its earlier versions. This cannot be undone.',
      confirmLabel: 'Delete plan',
      danger: true,
    });
    if (!isSure) return;
    const library = clientLibrary();
    const deleted = await library.deletePlan(id);
    if (deleted.ok) setRefusedEdits(id, null);
    else tell(await refusedDeletion(library, id, deleted.reason));
    if (deleted.ok) goesOn.current = card;
    onChanged();
    if (!deleted.ok) return;
    // What the window itself stores about a plan is unencrypted, and must not outlast the plan.
    const { clearTracesOfPlans } = await import('../offboarding/windowTraces.ts');
    await clearTracesOfPlans(new Set([id]));
  };

  const save = async (plan: PlanSummary) => {
    if (!window.desktop) return;
    const { exportPlan } = await import('./exportPlan.ts');
    const notice = await exportPlan(plan, window.desktop);
    if (notice) tell(notice);
  };

  return (
    <div className={styles['plans']}>
      <Card title="Plans">
        {status === 'unreadable' && <EmptyState>The plans could not be read.</EmptyState>}
        {status === 'read' && plans.length === 0 && (
          <EmptyState
            action={
              <div className={styles['first']}>
                <ButtonLink to={newIntakeAddress(clientId)}>New intake</ButtonLink>
                <ButtonLink to="/examples">Look at an example</ButtonLink>
              </div>
            }
          >
            No plans yet. Make the first one, take in what the client brought, or see how others did
            it.
          </EmptyState>
        )}
        {plans.length > 0 && (
          <DataTable
            label="Plans"
            grow
            columns={[
              { title: 'Plan', isText: true, cell: (plan) => <PlanName plan={plan} /> },
              {
                title: 'Last changed',
                isText: true,
                cell: ({ updatedAtIso }) => (
                  <time dateTime={updatedAtIso} title={formatKestrixDateTimeLong(updatedAtIso)}>
                    {formatUpdated(updatedAtIso)}
                  </time>
                ),
              },
              {
                title: 'Actions',
                isTitleHidden: true,
                cell: (plan) => (
                  <div className={styles['actions']}>
                    <ButtonLink
                      small
                      kind="quiet"
                      aria-label={`Meet about ${plan.name}`}
                      to={`/meeting/${plan.id}`}
                    >
                      Meet
                    </ButtonLink>
                    <RowButton plan={plan} onClick={() => setHistoryOf(plan)}>
                      Versions
                    </RowButton>
                    <RowButton plan={plan} onClick={() => save(plan)}>
                      Export
                    </RowButton>
                    <RowButton
                      plan={plan}
                      onClick={({ currentTarget }) => remove(plan, currentTarget)}
                    >
                      Delete
                    </RowButton>
                  </div>
                ),
              },
            ]}
            rows={plans}
            rowKey={({ id }) => id}
            isMarked={({ id }) => id === foundId}
          />
        )}
      </Card>
      {historyOf && (
        <PlanHistoryDialog
          plan={historyOf}
          onRestored={onChanged}
          onClose={() => setHistoryOf(null)}
        />
      )}
      {dialogs}
    </div>
  );
}

function PlanName({ plan: { id, name, corrupted } }: { readonly plan: PlanSummary }) {
  // An unreadable plan has a link, too, because perhaps only its name is damaged. Editing the plan
  // then stores the name again.
  return (
    <Link to={`/plan/${id}`}>{corrupted ? <StatusPill tone="bad">{name}</StatusPill> : name}</Link>
  );
}

interface RowButtonProps {
  readonly plan: PlanSummary;
  readonly onClick: (event: MouseEvent<HTMLButtonElement>) => void;
  readonly children: string;
}

function RowButton({ plan, onClick, children }: RowButtonProps) {
  return (
    <Button small kind="quiet" aria-label={`${children} ${plan.name}`} onClick={onClick}>
      {children}
    </Button>
  );
}
