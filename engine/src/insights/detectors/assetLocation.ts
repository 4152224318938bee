/*
 * Suggests swapping bonds and stocks between accounts, in two stages. `findSwap` only asks the
 * generator what could be moved, so its card states an amount and makes no claim about the gain.
 * `bestSwap` generates the same candidates again, prices each against the current projection and
 * returns the action and impact of the best, or throws if none is beneficial.
 */
import type { DecisionCandidate } from '../../decisions/candidate.ts';
import {
  createDecisionContext,
  type DecisionContext,
  evaluateCandidate,
} from '../../decisions/evaluateCandidate.ts';
import { wholeDollars } from '../../foundation/wholeDollars.ts';
import { taxCalculatorFor } from '../../tax/taxCalculator.ts';
import {
  type DetectorContext,
  type DetectorEvaluation,
  InsightPreviewUnavailable,
} from '../card.ts';
import { type Finding, previewableDetector } from '../detector.ts';
import { assetLocationGenerator, BONDS_TO_TRADITIONAL } from './assetLocationCandidates.ts';

/** Points out that the same investments may be taxed less in other accounts. */
export const assetLocation = previewableDetector({
  id: 'asset-location',
  category: 'accounts-contributions',
  version: 1,
  name: 'Asset location',
  find: findSwap,
  preview: bestSwap,
});

function findSwap({ plan, projection }: DetectorContext): Finding | null {
  const candidates = assetLocationGenerator.generate({ plan });
  // The full swap with the taxable account is preferred. Its half-size variant exists only when
  // the full one does, so the fallback can only be the Roth swap.
  const candidate = candidates.find(({ id }) => id === BONDS_TO_TRADITIONAL) ?? candidates[0];
  if (candidate === undefined) return null;
  const swapped = wholeDollars(candidate.metadata.swappedDollars);
  return {
    title: 'Compare asset location across accounts',
    rationale:
      'Your plan uses class-level allocation on multiple accounts. Preview moving bonds toward tax-deferred wrappers and stocks toward taxable or Roth accounts while keeping the household stock/bond mix unchanged.',
    impact: {
      qualitative: `Up to ${swapped} of class exposure could be relocated; expand to preview the exact after-tax estate impact.`,
    },
    confidence: 'medium',
    severity: 'info',
    evidence: [{ label: 'Swappable class exposure', value: swapped, year: projection.startYear }],
    learnSlug: 'assumption-investment-returns',
    plannerRoute: 'accounts',
    action: {
      kind: 'preview-scenario',
      scenarioName: candidate.label,
      patch: { ...candidate.planPatch },
    },
  };
}

function bestSwap({ plan, projection }: DetectorContext): DetectorEvaluation {
  const { startYear, result, summary } = projection;
  // The candidates must start in the same year as the projection, whose result and summary are
  // handed over with these options.
  const options = { startYear, taxCalculator: taxCalculatorFor(plan) };
  const best = pickBestBeneficialCandidate(
    createDecisionContext(plan, options, { result, summary }),
    assetLocationGenerator.generate({ plan }),
  );
  // This can happen although a card was shown, because screening does not price anything.
  if (best === null) {
    throw new InsightPreviewUnavailable(
      'Priced year by year, none of these moves would leave you more after tax than where your investments are now.',
    );
  }
  const { candidate, endingAfterTaxEstateDelta } = best;
  return {
    action: {
      kind: 'preview-scenario',
      scenarioName: candidate.label,
      patch: { ...candidate.planPatch },
    },
    impact: { endingAfterTaxEstateDelta, qualitative: candidate.explanation },
  };
}

/**
 * The type parameter keeps the caller's own candidate type, so nothing has to be looked up again
 * by id.
 */
interface BeneficialCandidate<Candidate> {
  readonly candidate: Candidate;
  readonly endingAfterTaxEstateDelta: number;
}

/**
 * The beneficial candidate that adds most to the estate on the whole projection. Null if no
 * candidate is beneficial.
 */
export function pickBestBeneficialCandidate<Candidate extends DecisionCandidate>(
  decisionCtx: DecisionContext,
  candidates: readonly Candidate[],
): BeneficialCandidate<Candidate> | null {
  // Stays null until a beneficial candidate turns up, which also covers an empty list.
  let best: BeneficialCandidate<Candidate> | null = null;
  for (const candidate of candidates) {
    // Each candidate is evaluated against the same context, so their deltas can be compared with
    // one another.
    const { recommendationState, deltas } = evaluateCandidate(decisionCtx, candidate, {
      nonActionableAca: 'disclose',
    });
    const { endingAfterTaxEstate } = deltas;
    // The state is tested before the amount: a candidate with a larger delta but another state can
    // never win.
    if (recommendationState !== 'beneficial') continue;
    // The comparison is strict, so a tie keeps the earlier candidate. With beneficial deltas of
    // 500, 800 and 800, the second is returned.
    if (best === null || endingAfterTaxEstate > best.endingAfterTaxEstateDelta) {
      best = { candidate, endingAfterTaxEstateDelta: endingAfterTaxEstate };
    }
  }
  return best;
}
