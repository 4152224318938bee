/*
 * Shows one example household with buttons to open it or to save it among the user's plans. Both
 * handlers run through `whileBusy`, which disables the two buttons until the work ends. Success
 * leads to the results page of a plan, while a failure goes to `onNotice` as text and leaves the
 * user on the page.
 */
import { useMemo, useState } from 'react';
import { useNavigate } from 'react-router';
import { useDialogs } from '../dialogs/plannerDialogs.tsx';
import { Button } from '../kit/Button.tsx';
import { LearnLink } from '../learn/LearnLink.tsx';
import { usePlanStore } from '../plans/PlanStoreProvider.tsx';
import { loadPlan } from '../plans/planStore.ts';
import { usePlannerEdition } from '../shell/edition.tsx';
import { openExampleFresh, prepareExampleOpen, saveExampleToMyPlans } from './demoRecords.ts';
import styles from './ExamplesPage.module.css';
import type { ExampleEntry } from './exampleEntry.ts';
import { openExample } from './openExample.ts';

interface ExampleCardProps {
  readonly example: ExampleEntry;
  /** Receives a text on the outcome of an action, which the page shows. */
  readonly onNotice: (notice: string) => void;
}

export function ExampleCard({ example, onNotice }: ExampleCardProps) {
  const { id, title, teaches, learnSlug } = example;
  // The whole plan is built just to show a few facts of the household. The memo keeps changes of
  // the busy state from building it again.
  const { household } = useMemo(() => example.build(), [example]);
  const store = usePlanStore();
  const { homeLabel } = usePlannerEdition();
  const navigate = useNavigate();
  const { choice, confirm, dialogs } = useDialogs();
  const [isBusy, setBusy] = useState(false);

  // Wraps an action as a click handler. `finally` frees the buttons after an early return or an
  // exception too, but the exception itself is not caught here.
  const whileBusy = (action: () => Promise<void>) => async () => {
    setBusy(true);
    try {
      await action();
    } finally {
      setBusy(false);
    }
  };

  const open = whileBusy(async () => {
    // Without an outcome, neither branch below runs, and the page stays as it is with no notice.
    const opening = await openExample(example, choice);
    if (opening?.ok) navigate(`/plan/${opening.planId}/results`);
    else if (opening) onNotice(opening.reason);
  });

  // Each step needs the one before it: prepare the stored example, reset it if the user agrees,
  // load it, and save the loaded plan. The first failure ends the run with a notice.
  const save = whileBusy(async () => {
    const prepared = await prepareExampleOpen(id);
    if (!prepared.ok) {
      onNotice(prepared.reason);
      return;
    }
    if (prepared.needsChoice) {
      const isSure = await confirm({
        title: 'Save to my plans',
        body: `You opened "${title}" before. Saving takes the example as it was made, and what you changed in it is discarded. To keep your changes, open your version and save it there.`,
        confirmLabel: 'Save as it was made',
        danger: true,
      });
      if (!isSure) return;
      // Must come before the load below. Otherwise the edited version would be saved, although the
      // dialog promised the example as it was made.
      const fresh = await openExampleFresh(id);
      if (!fresh.ok) {
        onNotice(fresh.reason);
        return;
      }
    }
    const demo = await loadPlan(prepared.planId);
    if (!demo.ok) {
      onNotice('Could not load the example to save.');
      return;
    }
    const saved = await saveExampleToMyPlans(demo.plan, { store });
    if (!saved.ok) {
      onNotice(saved.issues.join('; '));
      return;
    }
    onNotice(`"${title}" saved to ${homeLabel}.`);
    // Uses the id of the saved plan, not `prepared.planId`: after a save, no plan remains stored
    // under the example's id.
    navigate(`/plan/${saved.plan.id}/results`);
  });

  const { people, state, filingStatus } = household;
  const kind = filingStatus === 'marriedFilingJointly' ? 'Couple' : 'Single';
  return (
    <li className={styles['card']}>
      <h3>{title}</h3>
      <p className={styles['facts']}>
        {kind} · {state} · {people.length} {people.length === 1 ? 'person' : 'people'}
      </p>
      <p>{teaches}</p>
      <div className={styles['actions']}>
        <Button small disabled={isBusy} aria-label={`Open ${title}`} onClick={open}>
          Open
        </Button>
        <Button small disabled={isBusy} aria-label={`Save to my plans: ${title}`} onClick={save}>
          Save to my plans
        </Button>
        <LearnLink
          slug={learnSlug}
          label="Learn about this example"
          ariaLabel={`Learn about this example: ${title}`}
          variant="button"
        />
      </div>
      {dialogs}
    </li>
  );
}
