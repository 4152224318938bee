import { useState } from 'react';
import { joinNatural } from '#engine/foundation/yearLists.ts';
import { Button } from '../kit/Button.tsx';
import { Notice } from '../kit/Notice.tsx';
import type { PlanSummary } from '../plans/deviceDatabase.ts';
import { bringBack } from '../plans/lostPlans.ts';

interface LostPlansProps {
  readonly plans: readonly PlanSummary[];
  readonly onBroughtBack: () => void;
}

/** Offers the copies of plans that the window's storage has lost. */
export function LostPlans({ plans, onBroughtBack }: LostPlansProps) {
  const [isBusy, setBusy] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  if (plans.length === 0) return null;
  const isOne = plans.length === 1;

  const accept = async () => {
    setBusy(true);
    try {
      await bringBack(plans);
      setFailed(false);
    } catch {
      setFailed(true);
    }
    setBusy(false);
    onBroughtBack();
  };
  return (
    <Notice
      kind="warn"
      action={
        <Button kind="main" disabled={isBusy} onClick={accept}>
          {isOne ? 'Bring it back' : 'Bring them back'}
        </Button>
      }
    >
      <strong>{isOne ? 'A plan is missing.' : `${plans.length} plans are missing.`}</strong> The
      storage of this window was damaged or emptied, but there {isOne ? 'is a copy' : 'are copies'}{' '}
      of {someNames(plans)}.
      {hasFailed && ' Not all could be stored again: there may be no room left on this computer.'}
    </Notice>
  );
}

const MOST_NAMES = 3;

/** "“Ann”, “Bob”, “Cleo”, and 3 more" */
function someNames(plans: readonly PlanSummary[]): string {
  const names = plans.slice(0, MOST_NAMES).map(({ name }) => `“${name}”`);
  const more = plans.length - names.length;
  return joinNatural(more > 0 ? [...names, `${more} more`] : names);
}
