/*
 * Offers a button that copies the open plan under a name the user enters, then goes to the results
 * of the copy. The store call is handed to copyPlan, which answers with the new plan or with the
 * issues to show in an alert.
 */
import { useNavigate } from 'react-router';
import { useDialogs } from '../dialogs/plannerDialogs.tsx';
import { usePlan } from '../form/planContext.ts';
import { Button } from '../kit/Button.tsx';
import { usePlanStore, useWorkspaceReadOnly } from '../plans/PlanStoreProvider.tsx';
import {
  duplicateNameDefault,
  duplicateNameFor,
  PLAN_NAME_MAX_LENGTH,
} from '../plans/planNames.ts';
import { duplicatePlanVia } from '../plans/planStore.ts';
import { useCopyOfPlan } from './useCopyOfPlan.ts';

export function DuplicatePlan() {
  const { plan } = usePlan();
  const store = usePlanStore();
  const isReadOnly = useWorkspaceReadOnly();
  const navigate = useNavigate();
  const copyPlan = useCopyOfPlan();
  const { prompt, alert, dialogs } = useDialogs();
  // Stands below the hooks, because React needs them to run in the same order at each draw.
  if (isReadOnly) return null;

  const duplicate = async () => {
    const entered = await prompt({
      title: 'Duplicate plan',
      label: 'Name for the duplicated plan',
      defaultValue: duplicateNameDefault(plan.name),
      maxLength: PLAN_NAME_MAX_LENGTH,
      confirmLabel: 'Duplicate',
    });
    // Null ends it without a copy. Any other entry, even an empty one, goes to duplicateNameFor
    // together with the plan's present name.
    if (entered === null) return;
    const name = duplicateNameFor(entered, plan.name);
    const copied = await copyPlan(() => duplicatePlanVia(store, plan.id, { name, source: plan }));
    if (copied.ok) {
      navigate(`/plan/${copied.plan.id}/results`);
      return;
    }
    const body = `Could not duplicate this plan: ${copied.issues.join('; ')}`;
    await alert({ title: 'Duplicate plan', body });
  };
  return (
    <>
      <Button onClick={duplicate}>Duplicate plan</Button>
      {dialogs}
    </>
  );
}
