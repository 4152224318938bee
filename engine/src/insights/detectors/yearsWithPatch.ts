/*
 * Applies a patch to the context's plan and projects the result from the same start year, so that
 * its years line up with those the context already holds.
 */
import { planForCandidate } from '../../decisions/candidate.ts';
import type { JsonRecord } from '../../foundation/jsonValues.ts';
import { simulatePlan } from '../../projection/simulate/simulatePlan.ts';
import type { YearResult } from '../../projection/yearResult.ts';
import { taxCalculatorFor } from '../../tax/taxCalculator.ts';
import type { DetectorContext } from '../card.ts';

/** Projects the plan with a change. Only for previews, because `screen` must not project. */
export function yearsWithPatch(
  { plan, projection: { startYear } }: DetectorContext,
  planPatch: JsonRecord,
): readonly YearResult[] {
  const changed = planForCandidate(plan, { planPatch });
  // A patch that cannot be applied throws, so a caller with a fallback must catch it.
  if (!changed.ok) throw new Error(changed.error);
  const taxCalculator = taxCalculatorFor(changed.plan);
  return simulatePlan(changed.plan, { startYear, taxCalculator }).years;
}
