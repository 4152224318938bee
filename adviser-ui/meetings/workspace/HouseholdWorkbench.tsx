/*
 * Ties together the list of baselines, the card of the open one and the dialogs that lock, compare
 * and copy. The open baseline is kept in the address, while the plan to compare with and the open
 * dialog are local state. Changes to the library go through `workspace`, and its `notice` tells
 * how they went: at the foot of the list while no dialog is open, otherwise inside the lock or
 * copy dialog.
 */
import { useState } from 'react';
import { useSearchParams } from 'react-router';
import type { BaselineSummary } from '#archive-parser/records/plans/baselineRules.ts';
import { countOf } from '#planner-ui/explain/countOf.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { EmptyState } from '#planner-ui/kit/EmptyState.tsx';
import { NoticeBar } from '#planner-ui/kit/NoticeBar.tsx';
import { PaneFoot } from '#planner-ui/kit/PaneFoot.tsx';
import { StatusPill } from '#planner-ui/kit/StatusPill.tsx';
import { useOpenInAddress } from '#planner-ui/kit/useOpenInAddress.ts';
import { Pane, Workbench } from '#planner-ui/kit/Workbench.tsx';
import { PlanLine } from '#planner-ui/workspace/PlanLine.tsx';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { clientAddress } from '../../library/clientAddress.ts';
import { type GridColumn, RowsGrid } from '../../monitoring/RowsGrid.tsx';
import { shortDay } from '../../monitoring/shortDay.ts';
import { BaselineCard } from './BaselineCard.tsx';
import { CompareInputsDialog } from './CompareInputsDialog.tsx';
import { CopyBaselineDialog } from './CopyBaselineDialog.tsx';
import styles from './HouseholdWorkbench.module.css';
import { LockBaselineDialog } from './LockBaselineDialog.tsx';
import type { Household } from './readWorkspace.ts';
import type { CopyPurpose, useScenarioWorkspace } from './useScenarioWorkspace.ts';

interface HouseholdWorkbenchProps {
  readonly household: Household;
  /** The plan in the address. Null if it names only the client. */
  readonly planId: string | null;
  readonly workspace: ReturnType<typeof useScenarioWorkspace>;
  readonly library: LibraryApi;
}

/**
 * Lists the locked baselines on the left. On the right it shows the open one, and the plan to
 * compare with it.
 */
export function HouseholdWorkbench({
  household: { client, plans, plan, baselines },
  planId,
  workspace,
  library,
}: HouseholdWorkbenchProps) {
  const { notice, tell, isBusy } = workspace;
  const [query, setQuery] = useSearchParams();
  // Opening a baseline replaces the history entry, so the Back button leaves the workspace instead
  // of stepping through the baselines that were looked at. The new query holds nothing but the
  // baseline; other parameters are dropped.
  const [openId, openBaseline] = useOpenInAddress(query.get('baseline'), (baseline) =>
    setQuery(baseline === null ? {} : { baseline }, { replace: true }),
  );
  // An id in the address wins, even if that baseline is corrupted, so that its card can say so. If
  // the id is missing or not in the list, the first readable baseline opens, and the first of all
  // if none is readable. With an empty list this is undefined, and no card is shown.
  const baseline =
    baselines.find(({ id }) => id === openId) ??
    baselines.find(({ corrupted }) => !corrupted) ??
    baselines[0];
  // Holds a plan only once the user has chosen one. Null stands for the plan of the household.
  const [proposalId, setProposalId] = useState<string | null>(null);
  // Looked up at each render, so a chosen plan that is no longer in the list gives way to the
  // household's plan. Null only if the household has no plan, and then neither locking nor
  // comparing is offered here.
  const proposal = plans.find(({ id }) => id === proposalId) ?? plan;
  const [dialog, setDialog] = useState<'lock' | 'compare' | CopyPurpose | null>(null);
  // The notice is cleared first because the lock and copy dialogs show it as their refusal.
  // Otherwise a message about an earlier action would appear in a dialog that was just opened.
  const openDialog = (next: typeof dialog) => {
    tell(null);
    setDialog(next);
  };
  // Keeps the notice, which then appears at the foot of the list.
  const closeDialog = () => setDialog(null);
  // The foot counts the archived ones apart: of five baselines with two archived, it tells three
  // as locked and two as archived.
  const archivedCount = baselines.filter(({ archived }) => archived).length;
  return (
    <Workbench
      left="rows"
      above={
        <PlanLine
          planId={planId}
          client={{ name: client.name, address: clientAddress(client.id) }}
        />
      }
    >
      <Pane
        label="Locked baselines"
        head={
          <div className={styles['head']}>
            <h1>Meeting workspace</h1>
            {proposal && (
              <Button
                small
                kind={baselines.length === 0 ? 'main' : 'plain'}
                onClick={() => openDialog('lock')}
              >
                Lock a baseline…
              </Button>
            )}
          </div>
        }
        foot={
          <PaneFoot>
            <NoticeBar notice={dialog === null && notice} onDismiss={() => tell(null)} />
            <span>
              {countOf(baselines.length - archivedCount, 'locked baseline')}
              {archivedCount > 0 && `, ${archivedCount} archived`}
            </span>
          </PaneFoot>
        }
      >
        {baselines.length === 0 ? (
          <EmptyState>
            {plan
              ? 'A baseline keeps a plan as you agreed on it. Meetings set later plans against it. Lock the first one.'
              : 'This household has neither a plan nor a baseline yet.'}
          </EmptyState>
        ) : (
          <RowsGrid
            label="Locked baselines"
            columns={COLUMNS}
            rows={baselines}
            rowKey={({ id }) => id}
            rowHeight={42}
            openKey={baseline?.id ?? null}
            onOpen={({ id }) => openBaseline(id)}
            isQuiet={({ archived }) => archived}
          />
        )}
      </Pane>
      {baseline && (
        <BaselineCard
          baseline={baseline}
          plans={plans}
          proposal={proposal}
          onProposal={setProposalId}
          isBusy={isBusy}
          onArchive={(isArchived) => {
            // Archiving moves the baseline in the list, so its id goes into the address to keep it
            // open.
            openBaseline(baseline.id);
            workspace.setArchived(baseline, isArchived);
          }}
          onDialog={openDialog}
        />
      )}
      {dialog === 'lock' && proposal && (
        <LockBaselineDialog
          library={library}
          plans={plans}
          plan={proposal}
          isBusy={isBusy}
          refusal={notice}
          onLock={(id, name) =>
            workspace.lock(id, name, (locked) => {
              // Puts the id of the new baseline into the address. As long as the list does not
              // contain it yet, the fallback for `baseline` decides what is open.
              openBaseline(locked.id);
              closeDialog();
            })
          }
          onClose={closeDialog}
        />
      )}
      {dialog === 'compare' && baseline && proposal && (
        <CompareInputsDialog
          library={library}
          baseline={baseline}
          plans={plans}
          planId={proposal.id}
          onPlan={setProposalId}
          onClose={closeDialog}
        />
      )}
      {(dialog === 'proposal' || dialog === 'restore') && baseline && (
        <CopyBaselineDialog
          baseline={baseline}
          purpose={dialog}
          isBusy={isBusy}
          refusal={notice}
          onCopy={(name) => workspace.copy(baseline, name, dialog)}
          onClose={closeDialog}
        />
      )}
    </Workbench>
  );
}

/**
 * Defined outside the component, so the grid gets the same array at each render.
 */
const COLUMNS: readonly GridColumn<BaselineSummary>[] = [
  {
    key: 'name',
    head: 'Locked baseline',
    // The space after the name also separates it from the pill in the cell's text, which reads
    // “Second Archived”. A baseline can carry both marks.
    cell: ({ name, archived, corrupted }) => (
      <>
        {corrupted ? <StatusPill tone="bad">{name}</StatusPill> : name}{' '}
        {archived && <StatusPill tone="muted">Archived</StatusPill>}
      </>
    ),
  },
  {
    key: 'plan',
    head: 'From the plan',
    width: 220,
    // For a corrupted baseline this gives false, which React renders as an empty cell, so no plan
    // name is shown from a record that cannot be read.
    cell: ({ sourcePlanName, corrupted }) => !corrupted && sourcePlanName,
  },
  { key: 'day', head: 'Locked', width: 120, cell: ({ createdAtIso }) => shortDay(createdAtIso) },
];
