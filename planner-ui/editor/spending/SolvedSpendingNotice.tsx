import { useState } from 'react';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { usePlan } from '../../form/planContext.ts';
import { Button } from '../../kit/Button.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { TakesFocus } from '../../kit/TakesFocus.tsx';
import { useWorkspaceReadOnly } from '../../plans/PlanStoreProvider.tsx';

interface UsedSpending {
  readonly before: number;
  readonly used: number;
  /** In how many varied markets the new amount lasted: "843 of 1,000". */
  readonly times: string;
}

/**
 * The last amount adopted for each plan, by plan id. Kept outside the component, so that the user
 * can look at other pages first and still put the old amount back.
 */
const usedSpending = new Map<string, UsedSpending>();

/**
 * Called by a page that changes the spending and then leads to the page with
 * `SolvedSpendingNotice`.
 */
export const rememberUsedSpending = (planId: string, change: UsedSpending): void => {
  usedSpending.set(planId, change);
};

/** Tells how safe the newly adopted spending is, and can put back the amount before it. */
export function SolvedSpendingNotice() {
  const { plan, update } = usePlan();
  const isReadOnly = useWorkspaceReadOnly();
  const [isPutBack, setPutBack] = useState(false);
  const change = usedSpending.get(plan.id);
  if (!change) return null;
  const { before, used, times } = change;
  const { baseAnnual } = plan.expenses;
  const putBack = () => {
    setPutBack(true);
    update((draft) => {
      draft.expenses.baseAnnual = before;
    });
  };
  // Keeps `TakesFocus` even while the plan has another amount. It would otherwise take the focus
  // again whenever the notice returns.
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
          <p>The new amount lasted in {times} varied markets.</p>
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
