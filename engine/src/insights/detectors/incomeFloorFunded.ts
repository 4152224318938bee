/*
 * Compares the present value of guaranteed income with that of essential spending and reports a
 * floor that is funded too little. The year from which to count is settled first, because the
 * ratio covers the projected years from there on. Any step that has no answer ends the search
 * without a card. The same real yield curve discounts the amounts and supplies the yield quoted in
 * the text.
 */
import { wholeDollars } from '../../foundation/wholeDollars.ts';
import { REAL_YIELD_CURVE_2026 } from '../../params/planningFigures.ts';
import type { DetectorContext } from '../card.ts';
import { formatEvidencePercent } from '../cardText.ts';
import { advisoryDetector, type Finding } from '../detector.ts';
import { computeFundedRatio, fundedRatioStart } from '../fundedRatio.ts';
import { countedFromPhrase } from '../fundedRatioWords.ts';

/**
 * The limit itself counts as well funded: 90 gives no card, 89.9 does.
 */
const WELL_FUNDED_PCT = 90;

/**
 * Points out that income which does not depend on markets pays too little of essential spending.
 */
export const incomeFloorFunded = advisoryDetector({
  id: 'income-floor-funded',
  category: 'longevity-insurance-geography',
  version: 1,
  find: findUnfundedFloor,
});

function findUnfundedFloor({ plan, projection }: DetectorContext): Finding | null {
  const { people } = plan.household;
  const { startYear, deflate, result } = projection;
  // Without a required amount in the plan there is no floor to measure, so the total spending is
  // not used in its place.
  if (plan.expenses.requiredAnnual === undefined) return null;
  const start = fundedRatioStart(plan, startYear);
  // No starting year means that there is no retirement to count from.
  if (start.fromYear === null) return null;
  const curve = REAL_YIELD_CURVE_2026;
  const { fromYear } = start;
  const ratio = computeFundedRatio({ years: result.years, startYear, deflate, curve, fromYear });
  // The unrounded ratio is tested here and rounded afterwards. A ratio of 89.6 therefore gets a
  // card whose title says 90%, while its evidence shows 89.6%.
  if (ratio === null || ratio.fundedRatioPct >= WELL_FUNDED_PCT) return null;

  const pct = Math.round(ratio.fundedRatioPct);
  const essential = wholeDollars(ratio.essentialSpendingPv);
  const guaranteed = wholeDollars(ratio.guaranteedIncomePv);
  const unfunded = wholeDollars(ratio.unfundedPv);
  // Only the wording depends on the number of people; the amounts are already those of the plan.
  const whose = people.length > 1 ? "household's " : '';
  // This takes the last point of the curve, so the points must stay ordered with the longest
  // maturity at the end for the quoted yield to be the long one.
  const longYield = curve.points.at(-1)?.realYieldPct;
  return {
    title: `Your essential-spending floor is ${pct}% funded`,
    rationale: `Counted from ${fromYear}: ${countedFromPhrase(start, people)}. Discounted on today's TIPS curve, your ${whose}essential retirement spending is worth ${essential} in today's dollars, and guaranteed income (Social Security, pensions, annuities, TIPS ladders) covers ${guaranteed} of it (${pct}%). The ${unfunded} gap rides on the portfolio; a TIPS ladder can lock some of it in at ~${longYield}% real.`,
    impact: {
      qualitative:
        'The funded ratio is a risk lens, not a verdict: a portfolio can fund the gap in most markets. The question is how much of the floor you want guaranteed regardless of markets.',
    },
    confidence: 'medium',
    severity: 'attention',
    evidence: [
      { label: 'Funded ratio', value: formatEvidencePercent(ratio.fundedRatioPct) },
      {
        label: "Essential spending present value (today's $)",
        value: essential,
        year: startYear,
      },
      {
        label: "Guaranteed income present value (today's $)",
        value: guaranteed,
        year: startYear,
      },
      { label: "Unfunded present value (today's $)", value: unfunded, year: startYear },
    ],
    learnSlug: 'funded-ratio',
    plannerRoute: 'income-floor',
    action: { kind: 'advisory' },
  };
}
