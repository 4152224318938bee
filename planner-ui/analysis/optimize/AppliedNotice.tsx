import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { Button } from '../../kit/Button.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { TakesFocus } from '../../kit/TakesFocus.tsx';
import { useWorkspaceReadOnly } from '../../plans/PlanStoreProvider.tsx';
import { useSoundPlan } from '../../workspace/PlanProvider.tsx';
import { useProjection } from '../../workspace/useProjection.ts';

interface AppliedNoticeProps {
  readonly isPutBack: boolean;
  readonly isNew: boolean;
  readonly onPutBack: () => void;
}

/**
 * Says that a recommendation is in the plan, or was taken out again, and what the plan now leaves
 * to heirs. Offers to take out one that is in the plan.
 */
export function AppliedNotice({ isPutBack, isNew, onPutBack }: AppliedNoticeProps) {
  const plan = useSoundPlan();
  const isReadOnly = useWorkspaceReadOnly();
  const projection = useProjection(plan, projectionStartYear(plan, new Date()));
  const estate = projection && fmtMoney(projection.summary.endingAfterTaxEstate);
  const outcome = estate
    ? ` It leaves ${estate} to heirs, after tax. Net worth is counted before that tax.`
    : '';
  return (
    <TakesFocus isWanted={isNew}>
      <Notice
        kind="good"
        action={
          !isPutBack && (
            <Button small disabled={isReadOnly} onClick={onPutBack}>
              Put back
            </Button>
          )
        }
      >
        <p>
          {isPutBack ? 'Your plan is as it was before.' : 'The recommendation is in your plan.'}
          {outcome}
        </p>
      </Notice>
    </TakesFocus>
  );
}
