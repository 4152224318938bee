/*
 * Finds plans that would end with far more than their bequest target and works out how much more
 * they could spend. It does so in two stages: `findHeadroom` makes a cheap estimate from the
 * projection at hand, and `solveHeadroom` searches for the highest base spending that a
 * year-by-year projection sustains. The estimate can promise more than the search confirms. If
 * hardly anything remains, the preview is refused with `InsightPreviewUnavailable`.
 */
import { createDecisionContext } from '../../decisions/evaluateCandidate.ts';
import {
  guardrailCutNote,
  SPENDING_SOLVER_UI_BUDGET,
  type SpendingSolveResult,
  solveMaxSustainableSpending,
} from '../../decisions/spendingSolver.ts';
import { wholeDollars } from '../../foundation/wholeDollars.ts';
import { formatYearRuns } from '../../foundation/yearLists.ts';
import { taxCalculatorFor } from '../../tax/taxCalculator.ts';
import {
  type DetectorContext,
  type DetectorEvaluation,
  InsightPreviewUnavailable,
} from '../card.ts';
import { type Finding, previewableDetector } from '../detector.ts';

const MIN_EXCESS_ESTATE_TODAY_DOLLARS = 250_000;
const MIN_ROUGH_HEADROOM_PER_YEAR = 2_000;
const MIN_SOLVED_SLACK_PER_YEAR = 1_000;

/** Tells households that would leave a large estate that they may be able to spend more. */
export const spendingHeadroom = previewableDetector({
  id: 'spending-headroom',
  category: 'sequence-risk',
  version: 1,
  name: 'Spending headroom',
  find: findHeadroom,
  preview: solveHeadroom,
});

function findHeadroom({ plan, projection }: DetectorContext): Finding | null {
  const { baseAnnual, bequestTargetDollars: target = 0, spendingPolicy } = plan.expenses;
  const { summary, result, startYear, deflate } = projection;
  // A plan that runs out of money has nothing to spare, and `abw` spending follows the portfolio
  // already.
  if (summary.depletionYear !== null || spendingPolicy?.mode === 'abw') return null;
  const { endYear, years } = result;
  // If nobody is left when the projection starts, it has no years, and its estate says nothing
  // about spending.
  if (years.length === 0) return null;
  // The estate is in dollars of the last year and the bequest target in today's, so the estate is
  // deflated before the two are compared.
  const estate = deflate(endYear, summary.endingAfterTaxEstate);
  const excess = estate - target;
  // `Math.max` keeps a plan of a single year from dividing by zero. An excess of 290,000 from 2026
  // to 2055 gives 290,000 / 29 = 10,000 a year.
  const perYear = excess / Math.max(1, endYear - startYear);
  if (excess < MIN_EXCESS_ESTATE_TODAY_DOLLARS || perYear < MIN_ROUGH_HEADROOM_PER_YEAR) {
    return null;
  }
  const besideTarget =
    target > 0
      ? `, well above your ${wholeDollars(target)} bequest target`
      : ' with no bequest target set';
  const rough = `${wholeDollars(perYear)}/yr`;
  // The card's own patch adds half of the rough figure: at 10,000 a year, spending of 10,000
  // becomes 15,000. The preview puts the solved level in its place.
  return {
    title: 'Your plan may support more spending',
    rationale: `Your plan is projected to end with roughly ${wholeDollars(estate)} of after-tax estate in today's dollars${besideTarget}. Previewing the max-sustainable spending level shows how much lifestyle that margin could fund.`,
    impact: {
      qualitative: `At most about ${rough}, usually far less; preview for the precise answer.`,
    },
    confidence: 'medium',
    severity: 'info',
    evidence: [
      {
        label: "Ending after-tax estate (today's $)",
        value: wholeDollars(estate),
        year: endYear,
      },
      { label: 'Bequest target', value: wholeDollars(target) },
      { label: "Estate above the target, per year of the plan (today's $)", value: rough },
    ],
    learnSlug: 'building-a-retirement-spending-budget',
    plannerRoute: 'spending-solver',
    action: {
      kind: 'preview-scenario',
      scenarioName: 'Spend closer to plan capacity',
      patch: { expenses: { baseAnnual: Math.round(baseAnnual + perYear / 2) } },
    },
  };
}

function solveHeadroom({ plan, projection }: DetectorContext): DetectorEvaluation {
  const { startYear, result, summary } = projection;
  const options = { startYear, taxCalculator: taxCalculatorFor(plan) };
  // Hands over the projection that is at hand already. The bequest target becomes the floor for
  // the estate, so the level found leaves heirs their share, and the budget bounds the number of
  // simulations.
  const solved = solveMaxSustainableSpending(
    createDecisionContext(plan, options, { result, summary }),
    {
      maxSimulations: SPENDING_SOLVER_UI_BUDGET,
      estateFloorTodayDollars: plan.expenses.bequestTargetDollars ?? 0,
    },
  );
  const { maxBaseAnnual, spendingSlackDollars } = solved;
  const slack = spendingSlackDollars ?? 0;
  // The solver may find no level, or one that is barely higher than today's. An unknown slack
  // counts as 0 and so ends here too.
  if (maxBaseAnnual === null || slack < MIN_SOLVED_SLACK_PER_YEAR) {
    throw new InsightPreviewUnavailable(
      `The spending solver found no meaningful headroom once taxes, healthcare cliffs, and sequencing were priced in.${creditCaveat(solved, 'it found', 'what it found')}`,
    );
  }
  const most = `${wholeDollars(maxBaseAnnual)}/yr`;
  // Under guardrails the solved level is an amount to begin with, which the note says. An empty
  // note is left out of the text.
  const cutNote = guardrailCutNote(plan, solved.bestEvaluation);
  return {
    action: {
      kind: 'preview-scenario',
      scenarioName: `Spend ${most} (max sustainable)`,
      patch: { expenses: { baseAnnual: maxBaseAnnual } },
    },
    impact: {
      qualitative: `The full year-by-year projection sustains about ${most} of baseline spending, which is ${wholeDollars(slack)}/yr above your current level (today's dollars).${cutNote ? ` ${cutNote}` : ''}${creditCaveat(solved, 'this', 'this answer')}`,
    },
  };
}

/** Says how the premium tax credits that could not be priced may change the answer. */
function creditCaveat(
  { acaGrossPremiumYears, acaGrossPremiumDirection }: SpendingSolveResult,
  than: string,
  answer: string,
): string {
  // Callers append the result right after a full stop, hence the empty text here and the leading
  // space in the sentence below.
  if (acaGrossPremiumDirection === null) return '';
  const effect =
    acaGrossPremiumDirection === 'conservative'
      ? `if you receive a credit in those years, you would likely be able to spend somewhat more than ${than}.`
      : `a credit in those years could move ${answer} up or down, because your spending guardrails respond to what healthcare costs.`;
  return ` It counts no premium tax credit in ${formatYearRuns(acaGrossPremiumYears)} and pays the full Marketplace premium then; ${effect}`;
}
