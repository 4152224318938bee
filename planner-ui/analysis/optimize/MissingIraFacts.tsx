import { useState } from 'react';
import { unclassifiedIraSourceAccounts } from '../../editor/retirement-actions/eligibilityFacts.ts';
import { MissingIraTypes } from '../../editor/retirement-actions/MissingIraTypes.tsx';
import { usePlan } from '../../form/planContext.ts';
import { IraFactsLink } from './PromotionPanels.tsx';

interface MissingIraFactsProps {
  /** Whether a schedule waits for them. */
  readonly isNeeded: boolean;
}

/** Takes the types of the IRAs on the spot, and stays while the optimizer goes on with them. */
export function MissingIraFacts({ isNeeded }: MissingIraFactsProps) {
  const { plan } = usePlan();
  const accounts = unclassifiedIraSourceAccounts(plan);
  const [wasNeeded, setWasNeeded] = useState(false);
  if (isNeeded && accounts.length > 0 && !wasNeeded) setWasNeeded(true);
  return (
    wasNeeded && (
      <>
        <IraFactsLink plan={plan} />
        <MissingIraTypes accounts={accounts} />
      </>
    )
  );
}
