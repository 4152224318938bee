/*
 * Joins the hooks of the cockpit to its two panes, once a proposal and a baseline have been read.
 * The build feeds the result on the left and the checklist on the right, and the adoption hook
 * links the two by turning an action of the build into an item of a checklist. Changes to records
 * from either side go through one `changes` object and one notice, so both panes share the same
 * busy state and messages. Reading the data again is left to the parent through `onReload`.
 */
import { type ReactNode, useState } from 'react';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import { NoticeBar } from '#planner-ui/kit/NoticeBar.tsx';
import { PaneFoot } from '#planner-ui/kit/PaneFoot.tsx';
import { Pane, Workbench } from '#planner-ui/kit/Workbench.tsx';
import { PlanLine } from '#planner-ui/workspace/PlanLine.tsx';
import { useClockYear } from '#planner-ui/workspace/useClockYear.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { useRecordChanges } from '../library/useRecordChanges.ts';
import { BaselineSelect } from './BaselineSelect.tsx';
import { BuildControls } from './BuildControls.tsx';
import { ChecklistPanel } from './ChecklistPanel.tsx';
import { CockpitResult } from './CockpitResult.tsx';
import styles from './CockpitWorkbench.module.css';
import { taxChecklistErrorText } from './checklistTexts.ts';
import { RolloverPanel } from './RolloverPanel.tsx';
import type { CockpitData } from './readCockpit.ts';
import type { runTaxCockpit } from './runTaxCockpit.ts';
import { useCockpitBuild } from './useCockpitBuild.ts';
import { useCockpitQuestions } from './useCockpitQuestions.tsx';
import { useOpportunityAdoption } from './useOpportunityAdoption.ts';
import { useTaxChecklists } from './useTaxChecklists.ts';

interface CockpitWorkbenchProps {
  readonly desktop: DesktopApi;
  readonly data: CockpitData;
  /**
   * Passed in rather than imported as a value, so that tests can put their own runner in its
   * place.
   */
  readonly cockpitRunner: typeof runTaxCockpit;
  readonly clock: () => Date;
  /**
   * Expected to lead to new `data` for that baseline, because the choice is not kept in this
   * component.
   */
  readonly onBaseline: (baselineId: string) => void;
  /** Reads all records of the cockpit again. */
  readonly onReload: () => void;
}

/**
 * Shows the proposal's actions and what they change on the left, and the adopted ones on the right.
 */
export function CockpitWorkbench({
  desktop,
  data,
  cockpitRunner,
  clock,
  onBaseline,
  onReload,
}: CockpitWorkbenchProps) {
  // `proposalPlan` and the records come from the same reading, so a plan that is saved later shows
  // up here only after `onReload`.
  const { planId, baselineId, baselines, proposalPlan, planSha, restoredMemos } = data;
  const clockYear = useClockYear(clock);
  // Comes before the adoption hook, which needs the build and its live start year.
  const cockpit = useCockpitBuild(data, cockpitRunner, clock);
  const records = useTaxChecklists(desktop.library, data);
  const { active, reviews } = records;

  // The one notice of the page. Adoption, checklist and refused changes all write to it, so a
  // later message replaces an earlier one.
  const [notice, tell] = useState<ReactNode>(null);
  // A refusal is shown with a button that reads everything again, because the records on screen
  // may be older than the stored ones. An empty refusal is passed on as it is and so clears the
  // notice.
  const changes = useRecordChanges({
    tell: (refusal) =>
      tell(
        refusal && (
          <>
            {refusal}{' '}
            <Button kind="link" onClick={onReload}>
              Load again
            </Button>
          </>
        ),
      ),
    textOf: taxChecklistErrorText,
  });
  // The dialogs are taken out because they are drawn once, at the end of the workbench. The
  // remaining functions, which ask the questions, go to both users of `recordWork`.
  const { dialogs, ...questions } = useCockpitQuestions();
  // Given to the adoption hook and to the checklist panel alike. Separate copies would let one
  // pane start a change while the other is still busy with its own.
  const recordWork = { changes, tell, questions };
  const adoption = useOpportunityAdoption({
    library: desktop.library,
    data,
    cockpit,
    records,
    ...recordWork,
  });
  return (
    <Workbench left="rows" above={<PlanLine planId={planId} />}>
      <Pane
        label="Opportunities"
        head={
          <>
            <h1>Tax cockpit</h1>
            <div className={styles['controls']}>
              <BaselineSelect baselines={baselines} chosenId={baselineId} onChoose={onBaseline} />
              <BuildControls cockpit={cockpit} />
            </div>
          </>
        }
      >
        <CockpitResult
          planId={planId}
          proposal={proposalPlan}
          cockpit={cockpit}
          adoption={adoption}
          isBusy={changes.isBusy}
        />
      </Pane>
      <Pane
        label="Checklist"
        isCard
        foot={
          <PaneFoot>
            <NoticeBar
              className={styles['notice'] ?? ''}
              notice={notice}
              onDismiss={() => tell(null)}
            />
          </PaneFoot>
        }
      >
        <div className={styles['records']}>
          {active && active.proposalSnapshotHash !== data.proposalSnapshotHash && (
            <Notice kind="info">
              The plan has changed since this checklist was adopted. Its actions and figures are
              those of the plan as it was.
            </Notice>
          )}
          <ChecklistPanel
            desktop={desktop}
            proposal={proposalPlan}
            build={cockpit.build}
            objectivePolicyId={cockpit.objectivePolicyId}
            planSha={planSha}
            clock={clock}
            clockYear={clockYear}
            liveStartYear={cockpit.liveStartYear}
            checklistsRefusal={data.checklistsRefusal}
            restoredMemos={restoredMemos}
            {...records}
            {...recordWork}
          />
          <RolloverPanel reviews={reviews} refusal={data.reviewsRefusal} />
        </div>
      </Pane>
      {dialogs}
    </Workbench>
  );
}
