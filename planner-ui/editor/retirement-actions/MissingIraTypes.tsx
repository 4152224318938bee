import { useState } from 'react';
import type { TraditionalAccount } from '#engine/model/plan.ts';
import { usePlan } from '../../form/planContext.ts';
import { addAndFocus } from '../../kit/addAndFocus.ts';
import { Button } from '../../kit/Button.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { TakesFocus } from '../../kit/TakesFocus.tsx';
import { ClassificationRow } from './ClassificationRow.tsx';
import { iraClassificationFor, removeIraClassification } from './eligibilityFacts.ts';

interface MissingIraTypesProps {
  /** The IRAs whose type is not on record. */
  readonly accounts: readonly TraditionalAccount[];
}

/** Asks for missing types of IRAs. Answers stay visible, so that the user can change them. */
export function MissingIraTypes({ accounts }: MissingIraTypesProps) {
  const { plan, update } = usePlan();
  const [asked, setAsked] = useState(accounts);
  const added = accounts.filter(({ id }) => asked.every((one) => one.id !== id));
  if (added.length > 0) setAsked([...asked, ...added]);
  return asked.map((account) => {
    const { id, name } = account;
    // SEP and SIMPLE IRAs need further answers, so their whole row stays.
    if (iraClassificationFor(plan, id)?.subtype !== 'traditional') {
      return <ClassificationRow key={id} account={account} />;
    }
    return (
      <TakesFocus key={id}>
        <Notice
          kind="good"
          action={
            <Button
              small
              onClick={() =>
                addAndFocus(() => update((draft) => removeIraClassification(draft, id)))
              }
            >
              Change
            </Button>
          }
        >
          {name} is on record as a traditional IRA.
        </Notice>
      </TakesFocus>
    );
  });
}
