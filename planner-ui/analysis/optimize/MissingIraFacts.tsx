import { useState } from 'react';
import { unclassifiedIraSourceAccounts } from '../../editor/retirement-actions/eligibilityFacts.ts';
import { MissingIraTypes } from '../../editor/retirement-actions/MissingIraTypes.tsx';
import { usePlan } from '../../form/planContext.ts';
import { IraFactsLink } from './PromotionPanels.tsx';

interface MissingIraFactsProps {
  /** Whether a schedule is withheld, perhaps because IRA types are missing. */
  readonly isNeeded: boolean;
}

/**
 * Lets the user enter missing IRA types without leaving the page. The answers stay visible while
 * the optimizer runs again.
 */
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
