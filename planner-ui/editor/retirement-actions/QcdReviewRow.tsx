/*
 * Shows a migrated gift total together with the reason why its source cannot be edited. The reason
 * comes from the same manual review module that handles other actions, called here without any
 * answers. The row offers no input and does not update the plan.
 */
import { useMemo } from 'react';
import type { PositiveUsdCents } from '#engine/model/fieldKinds.ts';
import type { Plan } from '#engine/model/plan.ts';
import { Notice } from '../../kit/Notice.tsx';
import { Record } from '../../kit/Record.tsx';
import { formatPositiveUsdCents } from './exactCents.ts';
import { reviewAndReplaceRetirementActionManually } from './manualReview.ts';

interface QcdManualReviewRowProps {
  readonly plan: Plan;
  readonly actionId: string;
  readonly year: number;
  readonly requestedAmount: PositiveUsdCents;
}

/** Explains why a yearly total of charitable gifts from an older plan cannot be edited. */
export function QcdManualReviewRow({
  plan,
  actionId,
  year,
  requestedAmount,
}: QcdManualReviewRowProps) {
  // Runs again only when the plan or the action changes.
  const review = useMemo(
    () => reviewAndReplaceRetirementActionManually({ plan, targetActionId: actionId }),
    [plan, actionId],
  );
  // Takes just the first issue. Another status or an empty list leaves it undefined, and the
  // notice then falls back to its general sentence.
  const [issue] = review.status === 'manualReviewRequired' ? review.issues : [];
  return (
    <Record
      chip="Needs source review"
      title={`Qualified charitable distribution · ${year} · ${formatPositiveUsdCents(requestedAmount)}`}
    >
      <Notice kind="warn">
        Manual review required: QCD source editing is not supported yet.{' '}
        {issue?.detail ?? 'This QCD could not enter manual source review.'}
      </Notice>
    </Record>
  );
}
