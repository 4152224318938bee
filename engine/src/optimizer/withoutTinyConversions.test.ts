import { expect, test } from 'vitest';
import { withOptimizedConversions, type YearConversion } from '../decisions/candidate.ts';
import { createDecisionContext } from '../decisions/evaluateCandidate.ts';
import { simulatePlan } from '../projection/simulate/simulatePlan.ts';
import { RETIRED_HOUSEHOLDS } from '../projection/testing/retiredHouseholds.ts';
import { taxCalculatorFor } from '../tax/taxCalculator.ts';
import { contenderOf } from './contender.ts';
import { withoutTinyConversions } from './withoutTinyConversions.ts';

const plan = RETIRED_HOUSEHOLDS.single;
const simulateOptions = { startYear: 2026, taxCalculator: taxCalculatorFor(plan) };
const context = createDecisionContext(plan, simulateOptions);

function yearsKept(conversions: readonly YearConversion[]): number[] {
  const result = simulatePlan(withOptimizedConversions(plan, conversions), simulateOptions);
  const { conversions: kept } = withoutTinyConversions(context, contenderOf(context, result));
  return kept.map(({ year }) => year);
}

test('a conversion of a few dollars goes where the estate stays as it is', () => {
  const worthwhile = { year: 2026, amount: 20_000 };
  expect(yearsKept([worthwhile, { year: 2044, amount: 1.67 }])).toEqual([2026]);
  // Many small conversions add up.
  const small = Array.from({ length: 20 }, (_, index) => ({ year: 2027 + index, amount: 99 }));
  expect(yearsKept([worthwhile, ...small])).toHaveLength(21);
});
