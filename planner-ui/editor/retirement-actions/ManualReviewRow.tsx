/*
 * Shows one migrated withdrawal or conversion as a record with blank answers, and updates the plan
 * once they are complete. ReviewFields sends partial changes to the draft held here, so the plan
 * stays as it is until the user saves. Saving passes plan, target and draft to reviewedSchedule,
 * which yields either issues to show or a new list of actions.
 */
import { useState } from 'react';
import type { Plan } from '#engine/model/plan.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { usePlan } from '../../form/planContext.ts';
import { Button } from '../../kit/Button.tsx';
import { Record } from '../../kit/Record.tsx';
import { retirementActionReviewLabel } from '../strategy/actionLists.ts';
import { formatPositiveUsdCents } from './exactCents.ts';
import { ListNotice } from './ListNotice.tsx';
import { emptyRetirementActionManualEditorDraft } from './manualIntent.ts';
import type { ReviewTarget } from './manualSupport.ts';
import { ReviewFields } from './ReviewFields.tsx';
import { reviewedSchedule } from './reviewedSchedule.ts';

interface ManualReviewRowProps {
  readonly plan: Plan;
  readonly target: ReviewTarget;
}

/** Asks for the details that a withdrawal or conversion from an older plan lacks. */
export function ManualReviewRow({ plan, target }: ManualReviewRowProps) {
  const { update } = usePlan();
  // Passed as a function, so React calls it for the first draft and not again on later renders.
  const [draft, setDraft] = useState(emptyRetirementActionManualEditorDraft);
  const [issues, setIssues] = useState<readonly string[]>([]);
  const { year, requestedAmount } = target;

  const save = () => {
    const schedule = reviewedSchedule(plan, target, draft, projectionStartYear(plan, new Date()));
    // A successful save clears the reasons left by an earlier failed one.
    setIssues(schedule.ok ? [] : schedule.issues);
    if (!schedule.ok) return;
    // Replaces the whole list, so schedule.actions must also hold the actions that this row does
    // not concern.
    update(({ strategies }) => {
      strategies.retirementActions = schedule.actions;
    });
  };
  // The alert element stays mounted while empty, because screen readers announce text added to an
  // existing live region more reliably.
  return (
    <Record
      chip="Needs source review"
      title={`${retirementActionReviewLabel(target)} · ${year} · ${formatPositiveUsdCents(requestedAmount)}`}
    >
      <p>
        This amount came from an aggregate schedule. Choose every identity and execution fact;
        nothing below is preselected from account order or household position.
      </p>
      <ReviewFields
        plan={plan}
        target={target}
        draft={draft}
        onChange={(changes) => setDraft((current) => ({ ...current, ...changes }))}
      />
      <div role="alert">
        {issues.length > 0 && (
          <ListNotice kind="bad" title="Source review is incomplete." items={issues} />
        )}
      </div>
      <div>
        <Button small onClick={save}>
          Save reviewed action
        </Button>
      </div>
    </Record>
  );
}
