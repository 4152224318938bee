import { createDecisionContext } from '../decisions/evaluateCandidate.ts';
import type { Plan } from '../model/planSchema.ts';
import { projectPlan } from '../projection/projectPlan.ts';
import type { YearResult } from '../projection/yearResult.ts';
import { applyScenarioPatch } from '../scenarios/applyScenario.ts';
import { taxCalculatorFor } from '../tax/taxCalculator.ts';
import type { InsightAction, InsightCard } from './card.ts';
import { detectorContextOf } from './detectorContext.ts';
import { type ExactImpact, evaluateInsightAction } from './insightCandidate.ts';
import { registry } from './registry.ts';

export interface InsightPreviewRequest {
  readonly plan: Plan;
  readonly startYear: number;
  readonly card: InsightCard;
}

export type PreviewedAction = Extract<InsightAction, { readonly kind: 'preview-scenario' }>;

export type InsightPreview =
  | {
      readonly status: 'compared';
      /**
       * The change that the detector has worked out in full. It can differ from the card's
       * `action`.
       */
      readonly action: PreviewedAction;
      readonly impact: ExactImpact & { readonly qualitative?: string };
      /** Null where the money lasts as the plan stands. */
      readonly baselineDepletionYear: number | null;
      /** How many years longer the money lasts with the change. */
      readonly moneyLastsYears: number;
    }
  /** The evaluation proposes no change. */
  | { readonly status: 'only-informs' }
  | { readonly status: 'no-preview' }
  | { readonly status: 'not-applicable'; readonly issues: readonly string[] }
  | {
      readonly status: 'not-comparable';
      readonly diagnostics: readonly string[];
      readonly baselineYears: readonly CreditYear[];
      readonly previewYears: readonly CreditYear[];
    };

type CreditYear = Pick<YearResult, 'year' | 'aca'>;

/**
 * Works out what a card's change brings, on the whole projection. Throws what the card's detector
 * throws, such as `InsightPreviewUnavailable`.
 */
export function previewInsight({ plan, startYear, card }: InsightPreviewRequest): InsightPreview {
  const detector = registry.find(({ id }) => id === card.id);
  if (!detector?.evaluate) return { status: 'no-preview' };
  const taxCalculator = taxCalculatorFor(plan);
  const projection = projectPlan(plan, { startYear });
  const { action, impact: found } = detector.evaluate(detectorContextOf(plan, projection));
  if (action.kind !== 'preview-scenario') return { status: 'only-informs' };
  const applied = applyScenarioPatch(plan, action.patch);
  if (!applied.ok) return { status: 'not-applicable', issues: applied.issues };

  // The changed plan gets its own tax calculator, because a change such as a move can alter how the
  // plan is taxed.
  const ctx = createDecisionContext(
    plan,
    { startYear, taxCalculator },
    projection,
    taxCalculatorFor,
  );
  const { evaluation, impact } = evaluateInsightAction(ctx, card, action, {
    // A preview only compares, so a change without `retirementActionReadiness` need not name its
    // accounts yet.
    isAggregateCalculation: action.retirementActionReadiness === undefined,
  });
  if (evaluation.recommendationState === 'diagnostic') {
    return {
      status: 'not-comparable',
      diagnostics: evaluation.diagnostics,
      baselineYears: creditYears(projection.result.years),
      previewYears: creditYears(evaluation.candidateResult.years),
    };
  }
  const { qualitative } = found;
  return {
    status: 'compared',
    action,
    impact: { ...impact, ...(qualitative && { qualitative }) },
    baselineDepletionYear: projection.summary.depletionYear,
    moneyLastsYears: evaluation.deltas.moneyLastsYears,
  };
}

const creditYears = (years: readonly YearResult[]): CreditYear[] =>
  years.flatMap(({ year, aca }) => (aca ? { year, aca } : []));
