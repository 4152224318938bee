/*
 * Finds households whose state taxes their income and, on preview, prices a move to each state of
 * a short list. Screening compares nothing: it reads the state's tax parameters and attaches a
 * move to the first listed state. The preview replaces that scenario and its text with those of
 * the best listed state, or keeps them if the comparison throws. Both scenarios come from
 * `movePatch` and move in the projection's start year.
 */
import { compareRelocationCandidates } from '../../compare/relocation/compareCandidates.ts';
import { relocationScenarioPatch } from '../../compare/relocation/scenarioPatch.ts';
import type { JsonRecord } from '../../foundation/jsonValues.ts';
import { wholeDollars } from '../../foundation/wholeDollars.ts';
import type { Plan } from '../../model/planSchema.ts';
import { stateParamsFor } from '../../tax/stateTax/records/stateParams.ts';
import type { DetectorContext, DetectorEvaluation } from '../card.ts';
import { formatEvidencePercent } from '../cardText.ts';
import { type Finding, previewableDetector } from '../detector.ts';

/**
 * States whose law, as far as it is modeled, taxes no income, or only incomes above a million. If
 * several cost the same, the first of them is offered.
 */
const ZERO_TAX_SHORTLIST = ['FL', 'TX', 'WA'];
/**
 * The destination of the card's own scenario, chosen before anything is priced.
 */
const [PLACEHOLDER = ''] = ZERO_TAX_SHORTLIST;

/** Shows what the household's state costs, in case a move is thought of for other reasons. */
export const stateRelocation = previewableDetector({
  id: 'state-relocation',
  category: 'longevity-insurance-geography',
  version: 1,
  name: 'State relocation',
  find: findTaxingState,
  preview(ctx, { action, impact }) {
    try {
      return bestOfShortlist(ctx);
    } catch {
      // If the comparison fails, the card's own scenario is still a useful first look.
      return { action, impact };
    }
  },
});

function findTaxingState({ plan, projection }: DetectorContext): Finding | null {
  const { startYear, result } = projection;
  const { state, stateMoves, filingStatus } = plan.household;
  const { stateEffectiveTaxPct: override } = plan.assumptions;
  const law = stateParamsFor(state, startYear);
  // An override above 0 counts as an income tax whatever the law says, so TX with 3% gets a card.
  // Without an override, a state that has no parameters gets none.
  const taxesIncome = override > 0 || law?.hasIncomeTax === true;
  // A household in the placeholder state gets no card even with an override, because the attached
  // scenario would move it to where it already lives.
  if (!taxesIncome || state === PLACEHOLDER || stateMoves.length > 0) return null;
  if (result.years.length === 0) return null;

  // Two formats keep a small override from being shown as 0.0%: 3 becomes 3.0%, 0.25 becomes 0.3%,
  // and 0.05 stays 0.05%.
  const flatRate = `${override >= 0.1 ? override.toFixed(1) : override.toPrecision(1)}%`;
  // The leading 0 keeps `Math.max` from returning -Infinity when there are no brackets for the
  // filing status.
  const topRate = Math.max(0, ...(law?.brackets[filingStatus] ?? []).map(({ ratePct }) => ratePct));
  const statutory = `up to ${formatEvidencePercent(topRate)}`;
  return {
    title: 'State residence is a tax lever worth a look',
    rationale: `Your plan is based in ${state}, which levies an income tax, with no relocation modeled. If a move is ever on the table for other reasons, the state-tax difference is worth quantifying. The Relocation Compare page prices candidate states on your actual plan. Income tax is one factor among many; nothing here says you should move.`,
    impact: {
      qualitative:
        'Preview to quantify the lifetime state-tax drag vs modeled zero-income-tax states on your own plan.',
    },
    confidence: 'medium',
    severity: 'info',
    evidence:
      override > 0
        ? [
            {
              label: 'Current state',
              value: `${state} (${flatRate} modeled override)`,
              year: startYear,
            },
            { label: 'Modeled state income-tax override', value: flatRate, year: startYear },
          ]
        : [
            {
              label: 'Current state',
              value: `${state} (${statutory} top statutory income-tax rate)`,
              year: startYear,
            },
            { label: `${state} top statutory income-tax rate`, value: statutory, year: startYear },
          ],
    learnSlug: 'state-income-taxes-in-retirement',
    plannerRoute: 'relocation',
    action: {
      kind: 'preview-scenario',
      scenarioName: 'Relocate to a tax-free state',
      patch: movePatch(plan, PLACEHOLDER, startYear),
    },
  };
}

function bestOfShortlist({ plan, projection }: DetectorContext): DetectorEvaluation {
  const { startYear, deflate } = projection;
  const moves = ZERO_TAX_SHORTLIST.map((state) => ({ state, moveYear: startYear }));
  const { rows } = compareRelocationCandidates(plan, moves, { startYear });
  const [home, ...others] = rows.filter(({ error }) => error === null);
  // Without an initial value, `reduce` throws on an empty list, so if no destination could be
  // priced, `preview` falls back to the card's scenario. The strict comparison keeps the earlier
  // state on a tie. The choice goes by all lifetime taxes and penalties, whereas the amount told
  // below counts state tax alone.
  const best = others.reduce((low, row) =>
    row.lifetimeTaxesAndPenalties < low.lifetimeTaxesAndPenalties ? row : low,
  );
  // Each year's tax is deflated by its own year before it is added, as the sum would otherwise mix
  // dollars of different worth.
  const inTodayDollars = (row: typeof best | undefined) =>
    (row?.stateTaxByYear ?? []).reduce((sum, { year, tax }) => sum + deflate(year, tax), 0);
  // If the best state costs more state tax than home, the saving is told as zero and not as a
  // negative amount.
  const savings = wholeDollars(Math.max(0, inTodayDollars(home) - inTodayDollars(best)));
  const { destinationState } = best;
  return {
    action: {
      kind: 'preview-scenario',
      scenarioName: `Relocate to ${destinationState} (illustrative)`,
      patch: movePatch(plan, destinationState, startYear),
    },
    impact: {
      qualitative: `On the full year-by-year projection, staying in ${plan.household.state} costs about ${savings} of lifetime state+local income tax (today's dollars) vs ${destinationState}, the best of ${ZERO_TAX_SHORTLIST.join('/')} on your plan. Income tax is one relocation factor. Compare your own shortlist on the Relocation Compare page.`,
    },
  };
}

const movePatch = (plan: Plan, state: string, startYear: number): JsonRecord =>
  relocationScenarioPatch(plan, { state, moveYear: startYear }, startYear);
