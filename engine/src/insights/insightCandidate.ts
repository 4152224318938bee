import type { DecisionCandidate } from '../decisions/candidate.ts';
import {
  type CandidateEvaluation,
  type CandidateEvaluationOptions,
  type DecisionContext,
  evaluateCandidate,
} from '../decisions/evaluateCandidate.ts';
import type { InsightAction, InsightCard, InsightCategory, InsightImpact } from './card.ts';

type Found = Pick<InsightCard, 'id' | 'category' | 'title' | 'rationale'>;

/** Projects the plan with a card's change, and compares the result with the plan's own. */
export function evaluateInsightAction(
  ctx: DecisionContext,
  card: Found,
  action: InsightAction,
  options: CandidateEvaluationOptions = {},
): { readonly evaluation: CandidateEvaluation; readonly impact: ExactImpact } {
  const candidate = candidateFromInsight(card, action);
  if (candidate === null)
    throw new Error('Advisory insights have no modelable action to evaluate.');
  const evaluation = evaluateCandidate(ctx, candidate, {
    // Years whose premium tax credit cannot be calculated do not rule out this card, because its
    // spending was calculated with the full premium in those years.
    ...(card.id === DISCLOSES_UNPRICED_ACA_CARD_ID && { nonActionableAca: 'disclose' }),
    ...options,
  });
  const { endingAfterTaxEstate, lifetimeTax } = evaluation.deltas;
  const impact = { endingAfterTaxEstateDelta: endingAfterTaxEstate, lifetimeTaxDelta: lifetimeTax };
  return { evaluation, impact };
}

export type ExactImpact = Required<Omit<InsightImpact, 'qualitative'>>;

const DISCLOSES_UNPRICED_ACA_CARD_ID = 'spending-headroom';

/** Turns the action of a card into a candidate. Null for an action that changes nothing. */
export function candidateFromInsight(card: Found, action: InsightAction): DecisionCandidate | null {
  if (action.kind === 'advisory') return null;
  const { patch, retirementActionReadiness, candidateMetadata } = action;
  return {
    id: `insight-${card.id}`,
    source: 'detector',
    category: CATEGORY_BY_INSIGHT[card.category],
    label: action.kind === 'preview-scenario' ? action.scenarioName : card.title,
    explanation: card.rationale,
    planPatch: patch,
    ...(retirementActionReadiness && { retirementActionReadiness }),
    ...(candidateMetadata && { metadata: candidateMetadata }),
  };
}

const CATEGORY_BY_INSIGHT: Readonly<Record<InsightCategory, string>> = {
  'tax-brackets': 'roth',
  'accounts-contributions': 'spending',
  'withdrawals-charitable': 'withdrawal',
  'sequence-risk': 'spending',
  'social-security': 'social-security',
  'longevity-insurance-geography': 'insurance',
};
