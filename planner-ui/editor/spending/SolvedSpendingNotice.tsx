import { useRef } from 'react';
import { useLocation } from 'react-router';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { usePlan } from '../../form/planContext.ts';
import { Button } from '../../kit/Button.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { useWorkspaceReadOnly } from '../../plans/PlanStoreProvider.tsx';
import { SectionLink } from '../../workspace/SectionLink.tsx';

/** What a page hands over that leads here after it has changed the spending. */
export interface SolvedSpendingState {
  readonly solvedSpending: { readonly before: number; readonly used: number };
}

/** Says what the amount rests on that was just taken over, and puts back the one before it. */
export function SolvedSpendingNotice() {
  const { plan, update } = usePlan();
  const isReadOnly = useWorkspaceReadOnly();
  const state: Partial<SolvedSpendingState> | null = useLocation().state;
  const news = useRef<HTMLDivElement>(null);
  const { before, used } = state?.solvedSpending ?? {};
  const { baseAnnual } = plan.expenses;
  if (before === undefined || (baseAnnual !== used && baseAnnual !== before)) return null;
  const putBack = () => {
    update((draft) => {
      draft.expenses.baseAnnual = before;
    });
    // The button goes, and the reader goes on from here.
    news.current?.focus();
  };
  return (
    <div ref={news} tabIndex={-1}>
      {baseAnnual === before ? (
        <Notice kind="good">
          <p>Your plan spends {fmtMoney(before)} a year again.</p>
        </Notice>
      ) : (
        <Notice
          kind="info"
          action={
            <Button small disabled={isReadOnly} onClick={putBack}>
              Put back
            </Button>
          }
        >
          <p>
            Your plan now spends {fmtMoney(baseAnnual)} a year. It spent {fmtMoney(before)} before.
          </p>
          <p>
            The new amount lasts if markets stay steady.{' '}
            <SectionLink section="monte-carlo">Monte Carlo</SectionLink> shows how often it lasts
            when they vary.
          </p>
        </Notice>
      )}
    </div>
  );
}
