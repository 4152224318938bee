import { useState } from 'react';
import { useLocation } from 'react-router';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { usePlan } from '../../form/planContext.ts';
import { Button } from '../../kit/Button.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { TakesFocus } from '../../kit/TakesFocus.tsx';
import { useWorkspaceReadOnly } from '../../plans/PlanStoreProvider.tsx';
import { SectionLink } from '../../workspace/SectionLink.tsx';

/** What a page hands over that has changed the spending and leads here. */
export interface SolvedSpendingState {
  readonly solvedSpending: { readonly before: number; readonly used: number };
}

/** Says what the amount rests on that was just taken over, and puts back the one before it. */
export function SolvedSpendingNotice() {
  const { plan, update } = usePlan();
  const isReadOnly = useWorkspaceReadOnly();
  const [isPutBack, setPutBack] = useState(false);
  const state: Partial<SolvedSpendingState> | null = useLocation().state;
  if (!state?.solvedSpending) return null;
  const { before, used } = state.solvedSpending;
  const { baseAnnual } = plan.expenses;
  const putBack = () => {
    setPutBack(true);
    update((draft) => {
      draft.expenses.baseAnnual = before;
    });
  };
  // Stays while another amount is typed: it takes the focus once, when the button goes.
  return (
    <TakesFocus isWanted={isPutBack}>
      {baseAnnual === used && (
        <Notice
          kind="info"
          action={
            <Button small disabled={isReadOnly} onClick={putBack}>
              Put back
            </Button>
          }
        >
          <p>
            Your plan now spends {fmtMoney(used)} a year. It spent {fmtMoney(before)} before.
          </p>
          <p>
            The new amount lasts if markets stay steady.{' '}
            <SectionLink section="monte-carlo">Monte Carlo</SectionLink> shows how often it lasts
            when they vary.
          </p>
        </Notice>
      )}
      {isPutBack && baseAnnual === before && (
        <Notice kind="good">
          <p>Your plan spends {fmtMoney(before)} a year again.</p>
        </Notice>
      )}
    </TakesFocus>
  );
}
