import {
  type ClaimAgeSweep,
  type ClaimAgeSweepOptions,
  sweepClaimAges,
} from '#engine/decisions/claimAgeSweep.ts';
import {
  type ClaimMonthRefinement,
  refineClaimAgeMonthly,
} from '#engine/decisions/claimMonthSearch.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import { taxCalculatorFor } from '#engine/tax/taxCalculator.ts';
import type { Asker } from '../answerQuestions.ts';

export interface ClaimAgeSweepRequest
  extends Pick<ClaimAgeSweepOptions, 'startYear' | 'objectivePolicyId'> {
  readonly plan: Plan;
}

export function runClaimAgeSweepRequest(
  { plan, ...options }: ClaimAgeSweepRequest,
  { onProgress }: Asker,
): ClaimAgeSweep {
  return sweepClaimAges(plan, { ...options, taxCalculator: taxCalculatorFor(plan), onProgress });
}

export interface ClaimMonthRequest {
  readonly plan: Plan;
  readonly startYear: number;
  /** The result of `runClaimAgeSweepRequest` for this plan. */
  readonly sweep: Pick<ClaimAgeSweep, 'objectivePolicyId' | 'winner'>;
}

export function runClaimMonthRequest(
  { plan, startYear, sweep }: ClaimMonthRequest,
  { onProgress }: Asker,
): ClaimMonthRefinement | null {
  const options = { startYear, taxCalculator: taxCalculatorFor(plan), onProgress };
  return refineClaimAgeMonthly(plan, sweep, options);
}
