/*
 * Lets the user choose a plan, name its baseline and confirm the agreement, then hands the plan's
 * id and the name to `onLock`. The choice starts from `plan` but stays in this dialog, so it does
 * not change the plan that the workbench compares with.
 */
import { useState } from 'react';
import { refuse } from '#archive-parser/records/answers.ts';
import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import { CheckboxField } from '#planner-ui/form/CheckboxField.tsx';
import { SelectField } from '#planner-ui/form/SelectField.tsx';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { useReadFor } from '../../library/useReadFor.ts';
import { BaselineDialog, type StoringDialogProps } from './BaselineDialog.tsx';
import { BaselineNameField } from './BaselineNameField.tsx';

interface LockBaselineDialogProps extends StoringDialogProps {
  readonly library: LibraryApi;
  readonly plans: readonly PlanSummary[];
  /** The plan that is selected at first. */
  readonly plan: PlanSummary;
  readonly onLock: (planId: string, name: string) => void;
}

/** Locks a plan as a baseline, with which later plans can be compared. */
export function LockBaselineDialog({
  library,
  plans,
  plan,
  onLock,
  ...dialog
}: LockBaselineDialogProps) {
  const [planId, setPlanId] = useState(plan.id);
  const [name, setName] = useState(baselineNameOf(plan));
  // Starts unticked each time the dialog is mounted. Locking needs both the tick and a name that
  // is not blank.
  const [isConfirmed, setConfirmed] = useState(false);
  // Read only for the note below the plan. No answer yet, a refusal and a null draft all leave the
  // note out, and none of them keeps the user from locking.
  const draft = useReadFor(planId, (id) =>
    library.loadPlanDraft(id).catch(() => refuse('storage_error')),
  );
  // Choosing a plan also replaces the name, even one typed by hand, so the baseline is not left
  // with the name of another plan. “Moved” suggests “Moved baseline”.
  const choosePlan = (id: string) => {
    setPlanId(id);
    const chosen = plans.find((one) => one.id === id);
    if (chosen) setName(baselineNameOf(chosen));
  };
  return (
    <BaselineDialog
      {...dialog}
      title="Lock a baseline"
      confirmLabel="Lock baseline"
      working="Locking…"
      isComplete={isConfirmed && name.trim() !== ''}
      onConfirm={() => onLock(planId, name)}
    >
      <SelectField
        label="Plan"
        options={plans.map((one) => ({ value: one.id, label: one.name }))}
        note={
          draft?.ok && draft.value !== null
            ? 'Locked as last saved: entries with open issues are not in it.'
            : null
        }
        value={planId}
        onCommit={choosePlan}
      />
      <BaselineNameField label="Name of the baseline" value={name} onChange={setName} />
      <CheckboxField
        label="This plan is as we agreed on it. Once locked, the baseline never changes."
        value={isConfirmed}
        onCommit={setConfirmed}
      />
    </BaselineDialog>
  );
}

const baselineNameOf = ({ name }: PlanSummary): string => `${name} baseline`;
