import type { Plan } from '#engine/model/plan.ts';
import { guardrailThresholdDollars } from '#engine/montecarlo/guardrailThresholds.ts';
import type { MonteCarloSummary } from '#engine/montecarlo/monteCarloSummary.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { startYearDollarsWord } from '../../planFields/startYearWords.ts';

/** "In 795 of 1,000 markets, the money lasts to 2059" */
export function marketsAnswer({ lastingPathCount, pathCount, fan }: MonteCarloSummary): string {
  const all = pathCount.toLocaleString('en-US');
  const end = fan.at(-1)?.year;
  if (lastingPathCount === pathCount) return `In all ${all} markets, the money lasts to ${end}`;
  if (lastingPathCount === 0) return `In none of ${all} markets does the money last to ${end}`;
  return `In ${lastingPathCount.toLocaleString('en-US')} of ${all} markets, the money lasts to ${end}`;
}

/**
 * Says at which savings the plan's risk-based guardrails change spending, or why they do not. Null
 * for a plan without such guardrails.
 */
export function guardrailSentence(plan: Plan): string | null {
  const thresholds = guardrailThresholdDollars(plan);
  switch (thresholds?.status) {
    case undefined:
      return null;
    case 'unsolved':
      return 'Your guardrails hold spending steady until their balances are worked out in Spending.';
    case 'no-starting-portfolio':
      return 'Your guardrails start to act in the first year that has savings.';
    case 'anchored': {
      const { lower, upper, acts } = thresholds;
      if (!acts) return 'Your guardrails hold spending steady. Work them out again in Spending.';
      const { baseAnnual, requiredAnnual = baseAnnual } = plan.expenses;
      if (requiredAnnual >= baseAnnual) {
        return 'Your guardrails cannot cut spending: all of it is required until you enter a required floor in Spending.';
      }
      const changes = [
        ...(lower === null ? [] : [`falls when savings drop below ${fmtMoney(lower)}`]),
        ...(upper === null ? [] : [`rises when they pass ${fmtMoney(upper)}`]),
      ];
      return `With your guardrails, spending ${changes.join(', and ')}, in ${startYearDollarsWord(plan)} dollars.`;
    }
  }
}
