import type { AnnualReview } from './annualReviewBody.ts';
import type { AnnualReviewCheck } from './annualReviewTemplateRules.ts';

/** A check that prevents its review from being finalized. */
export interface UnsettledCheck {
  readonly check: AnnualReviewCheck;
  /**
   * `outcome` if the check is still to be decided. `exception` if the scan could not answer the
   * check, which an adviser first has to accept as an exception.
   */
  readonly lacks: 'outcome' | 'exception';
}

type Answers = Pick<AnnualReview, 'templateSnapshot' | 'checkOutcomes' | 'sourceCapture'>;

export function canFinalizeAnnualReview(review: Answers): boolean {
  return unsettledChecks(review).length === 0;
}

/**
 * Returns the checks that prevent the review from being finalized, in the order of the template.
 */
export function unsettledChecks(review: Answers): UnsettledCheck[] {
  return review.templateSnapshot.checks.flatMap((check) => {
    const lacks = whatIsLacking(check, review);
    return lacks ? [{ check, lacks }] : [];
  });
}

function whatIsLacking(
  check: AnnualReviewCheck,
  { checkOutcomes, sourceCapture }: Answers,
): UnsettledCheck['lacks'] | null {
  const outcome = checkOutcomes.find(({ checkId }) => checkId === check.id)?.outcome;
  if (!outcome || outcome.state === 'pending') return 'outcome';
  if (check.requirement === 'optional') return null;
  if (outcome.state === 'skipped') return 'outcome';
  if (check.kind === 'manual' || outcome.conclusion === 'exception-accepted') return null;
  const attempt = sourceCapture.detectorAttempts.find(({ checkId }) => checkId === check.id);
  const couldTell =
    attempt?.availability.state === 'available' && attempt.observation.state !== 'not-evaluable';
  return couldTell ? null : 'exception';
}
