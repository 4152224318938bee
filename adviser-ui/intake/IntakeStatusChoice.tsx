import { canTransitionIntakeStatus } from '#archive-parser/records/intake/intakeChanges.ts';
import {
  INTAKE_STATUSES,
  type IntakeSession,
  type IntakeStatus,
} from '#archive-parser/records/intake/intakeSessionBody.ts';
import { useDialogs } from '#planner-ui/dialogs/plannerDialogs.tsx';
import { FilterSelect } from '#planner-ui/kit/FilterSelect.tsx';
import { STATUS_LABELS } from './intakeTexts.ts';

interface IntakeStatusChoiceProps {
  readonly session: IntakeSession;
  readonly onChoose: (status: IntakeStatus) => void;
}

export function IntakeStatusChoice({ session: { status }, onChoose }: IntakeStatusChoiceProps) {
  const { confirm, dialogs } = useDialogs();
  const choose = async (next: IntakeStatus) => {
    const isSure =
      next !== 'closed' ||
      (await confirm({
        title: 'Close this intake without a plan?',
        body: 'It stays in the queue to be read, and nothing more can be decided about it.',
        confirmLabel: 'Close intake',
        danger: true,
      }));
    if (isSure) onChoose(next);
  };
  const options = INTAKE_STATUSES.filter((next) => canTransitionIntakeStatus(status, next));
  return (
    <>
      <FilterSelect
        label="Status"
        disabled={status === 'closed'}
        options={options.map((value) => ({ value, label: STATUS_LABELS[value] }))}
        value={status}
        onCommit={choose}
      />
      {dialogs}
    </>
  );
}
