import { withOptimizedConversions } from '../decisions/candidate.ts';
import type { DecisionContext } from '../decisions/evaluateCandidate.ts';
import { DECISION_NEUTRAL_TOLERANCE_DOLLARS } from '../projection/constants.ts';
import { simulatePlan } from '../projection/simulate/simulatePlan.ts';
import { SMALLEST_WORTHWHILE_CONVERSION_DOLLARS } from './constants.ts';
import { type Contender, contenderOf, estateDeltaOf } from './contender.ts';
import { requestsBehindConversions } from './convertibleRequests.ts';
import { keepsLivingStandard, livingStandardOf } from './livingStandard.ts';

/**
 * Leaves out the years that convert a few dollars, such as what an emptied account has earned
 * since, if others remain and the household keeps as much without them.
 */
export function withoutTinyConversions(context: DecisionContext, contender: Contender): Contender {
  const { plan, simulateOptions } = context;
  const tinyYears = new Set(
    contender.conversions
      .filter(({ amount }) => amount < SMALLEST_WORTHWHILE_CONVERSION_DOLLARS)
      .map(({ year }) => year),
  );
  if (tinyYears.size === 0 || tinyYears.size === contender.conversions.length) return contender;
  const requests = requestsBehindConversions(plan, contender.result);
  const converting = withOptimizedConversions(
    plan,
    requests.filter(({ year }) => !tinyYears.has(year)),
  );
  const shorter = contenderOf(context, simulatePlan(converting, simulateOptions));
  const loss = estateDeltaOf(contender) - estateDeltaOf(shorter);
  const isAsGood =
    loss <= DECISION_NEUTRAL_TOLERANCE_DOLLARS &&
    keepsLivingStandard(shorter.result, livingStandardOf(contender.result));
  return isAsGood ? shorter : contender;
}
