/*
 * Renders a button that serializes one plan and hands the result to the desktop bridge on
 * `window`, with an alert if the file could not be written. Without that bridge it renders
 * nothing.
 */
import type { Plan } from '#engine/model/plan.ts';
import { useDialogs } from '../dialogs/plannerDialogs.tsx';
import { Button } from '../kit/Button.tsx';
import { serializeSinglePlan } from '../plans/planFile.ts';

interface SavePlanFileProps {
  readonly plan: Plan;
  readonly startYear: number;
  readonly name: string;
}

/** Lets people take their plan with them. */
export function SavePlanFile({ plan, startYear, name }: SavePlanFileProps) {
  const { alert, dialogs } = useDialogs();
  const { desktop } = window;
  // In a plain browser there is no dialog to save with.
  if (!desktop) return null;
  const save = async () => {
    const answer = await desktop.savePlanFile(serializeSinglePlan(plan, startYear), {
      suggestedName: `${name}.json`,
    });
    // Canceling is the person's own choice, so it ends as quietly as a success; any other reason
    // goes on to the alert.
    if (answer.ok || answer.reason === 'canceled') return;
    await alert({
      title: 'Save plan file',
      body: 'The file could not be written. Please choose another folder.',
    });
  };
  return (
    <>
      <Button onClick={save}>Save plan file</Button>
      {dialogs}
    </>
  );
}
