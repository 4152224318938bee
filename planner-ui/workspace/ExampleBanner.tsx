/*
 * Tells the user that the open plan is an example, and draws nothing for other plans. Its text
 * joins general sentences about examples with a hint from the example that the plan was made from.
 * Saving runs through copyPlan and leads to the results of the copy, or to an alert that lists the
 * issues.
 */
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { useDialogs } from '../dialogs/plannerDialogs.tsx';
import { saveExampleToMyPlans } from '../examples/demoRecords.ts';
import { getExampleById } from '../examples/examplePlans.ts';
import {
  exampleBannerLaterYear,
  exampleBannerPersistence,
  exampleBannerYear,
} from '../examples/exampleTexts.ts';
import { usePlan } from '../form/planContext.ts';
import { Button } from '../kit/Button.tsx';
import { Notice } from '../kit/Notice.tsx';
import { LearnLink } from '../learn/LearnLink.tsx';
import { usePlanStore, useWorkspaceReadOnly } from '../plans/PlanStoreProvider.tsx';
import { usePlannerEdition } from '../shell/edition.tsx';
import styles from './ExampleBanner.module.css';
import { currentStartYear } from './useClockYear.ts';
import { useCopyOfPlan } from './useCopyOfPlan.ts';

/** Explains that the open plan is an example, and can save a copy as the user's own plan. */
export function ExamplePreviewBanner() {
  const { plan } = usePlan();
  const store = usePlanStore();
  const isReadOnly = useWorkspaceReadOnly();
  const { homeLabel } = usePlannerEdition();
  const navigate = useNavigate();
  const copyPlan = useCopyOfPlan();
  const { alert, dialogs } = useDialogs();
  const [isSaving, setSaving] = useState(false);
  // The sentences are drawn in full either way. This only sets the button's label and state, and a
  // data attribute that the stylesheet can use.
  const [isWhole, setWhole] = useState(false);
  if (plan.origin !== 'example') return null;

  const save = async () => {
    // Disables the button while the copy is being made, so that a second click does not start
    // another.
    setSaving(true);
    const saved = await copyPlan(() => saveExampleToMyPlans(plan, { store }));
    // Comes before the alert, so that the button works again after a failed attempt.
    setSaving(false);
    if (saved.ok) navigate(`/plan/${saved.plan.id}/results`);
    else await alert({ title: 'Save example', body: `Could not save: ${saved.issues.join('; ')}` });
  };

  // If no example is found, the hint and the link to learn more are left out, but the plan can
  // still be saved.
  const example = getExampleById(plan.exampleSourceId ?? '');
  // An entry may be empty or undefined. Such entries are filtered out before the rest are joined,
  // so they leave no stray spaces or words.
  const sentences = [
    exampleBannerYear(),
    exampleBannerLaterYear(currentStartYear()),
    exampleBannerPersistence(homeLabel),
    example?.lookFor,
  ];
  return (
    <Notice
      kind="info"
      action={
        <>
          {!isReadOnly && (
            <Button kind="main" disabled={isSaving} onClick={save}>
              Save to my plans
            </Button>
          )}
          {example && (
            <LearnLink slug={example.learnSlug} label="Learn about this example" variant="button" />
          )}
        </>
      }
    >
      <p className={styles['text']} data-whole={isWhole}>
        <strong>You're viewing an example.</strong> {sentences.filter(Boolean).join(' ')}
      </p>
      <Button kind="link" aria-expanded={isWhole} onClick={() => setWhole(!isWhole)}>
        {isWhole ? 'Show less' : 'Read on'}
      </Button>
      {dialogs}
    </Notice>
  );
}
