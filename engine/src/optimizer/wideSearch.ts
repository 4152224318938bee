import { withOptimizedConversions, type YearConversion } from '../decisions/candidate.ts';
import type { DecisionContext } from '../decisions/evaluateCandidate.ts';
import { lastFundedYear } from '../projection/moneyLasts.ts';
import { type ProjectionResult, simulatePlan } from '../projection/simulate/simulatePlan.ts';
import { summarizeProjection } from '../projection/summary.ts';
import { aggregateConversions } from './conversions.ts';
import { requestsBehindConversions } from './convertibleRequests.ts';
import { isFullyPriced } from './fullyPriced.ts';
import { searchSchedule, type YearlyAmounts } from './scheduleSearch.ts';

export interface WideSearch {
  readonly conversions: readonly YearConversion[];
  readonly simulationCount: number;
}

/**
 * Looks for the schedule that leaves a household most, from some projected ones and from none. Money
 * must last until the given year. What is found still has to be priced to the cent.
 */
export function searchConversions(
  { plan, baselineResult, simulateOptions }: DecisionContext,
  seeds: readonly ProjectionResult[],
  guardrailYear: number,
  maxSimulations: number,
): WideSearch {
  const years = baselineResult.years.map(({ year }) => year);
  const conversionsOf = (amounts: YearlyAmounts): YearConversion[] =>
    years
      .map((year, index) => ({ year, amount: amounts[index] ?? 0 }))
      .filter(({ amount }) => amount > 0);
  const amountsOf = (result: ProjectionResult): YearlyAmounts => {
    const byYear = aggregateConversions(requestsBehindConversions(plan, result));
    return years.map((year) => Math.round(byYear.get(year) ?? 0));
  };
  const estates = new Map<string, number>();
  const priceOnce = (amounts: YearlyAmounts): number => {
    const key = amounts.join();
    const estate = estates.get(key) ?? price(conversionsOf(amounts));
    estates.set(key, estate);
    return estate;
  };
  const price = (conversions: readonly YearConversion[]): number => {
    const converting = withOptimizedConversions(plan, conversions);
    const result = simulatePlan(converting, { ...simulateOptions, estimatesIraBasis: true });
    const isAllowed = lastFundedYear(result) >= guardrailYear && isFullyPriced(result);
    return isAllowed
      ? summarizeProjection(converting, result, { conversionFreeRun: null }).endingAfterTaxEstate
      : Number.NEGATIVE_INFINITY;
  };
  const { amounts, count } = searchSchedule({
    price: priceOnce,
    seeds: [...seeds.map(amountsOf), years.map(() => 0)],
    budget: maxSimulations,
  });
  return { conversions: conversionsOf(amounts), simulationCount: count };
}
