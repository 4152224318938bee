import type { DecisionCandidate } from '../decisions/candidate.ts';
import { isSameJson } from '../foundation/canonicalJson.ts';
import { isPlainRecord } from '../foundation/jsonValues.ts';
import { rothConversionStrategySchema } from '../model/strategies.ts';
import { AGGREGATE_RETIREMENT_ACTION_EXPLORATION } from './aggregateExploration.ts';
import { type FillStrategy, fillToTargetPatch, possibleFills } from './rothCandidates.ts';
import type { PromotionIssue } from './types/promotion.ts';

export type GeneratorFillTarget =
  | { readonly ok: true; readonly strategy: FillStrategy }
  | { readonly ok: false; readonly issue: PromotionIssue };

/**
 * Returns the strategy of a candidate. Refuses candidates that differ from those that
 * `simpleRothConversionGenerator` makes, except in `metadata`.
 */
export function exactGeneratorFillTarget(candidate: DecisionCandidate): GeneratorFillTarget {
  if (candidate.conversions !== undefined) {
    return refused('$', 'Only the exact fill-to-target generator candidate shape can be adapted.');
  }
  if (!isSameJson(candidate.retirementActionReadiness, AGGREGATE_RETIREMENT_ACTION_EXPLORATION)) {
    return refused(
      'retirementActionReadiness',
      'The candidate must carry the exact exploratory readiness emitted by the fill-to-target generator.',
    );
  }
  const strategy = fillStrategyOf(candidate);
  if (strategy === null) {
    return refused(
      'planPatch.strategies.rothConversion',
      'The candidate must contain only one complete fill-to-target Roth strategy patch.',
    );
  }
  const alike = possibleFills(strategy).filter(
    ({ id, source, category, planPatch }) =>
      id === candidate.id &&
      source === candidate.source &&
      category === candidate.category &&
      isSameJson(planPatch, candidate.planPatch),
  );
  if (alike.length === 0) {
    return refused(
      'planPatch.strategies.rothConversion.target',
      'The fill target, category, candidate ID, and target value do not match a simple Roth conversion generator candidate.',
    );
  }
  const { label, explanation } = candidate;
  if (!alike.some((fill) => fill.label === label && fill.explanation === explanation)) {
    return refused(
      'label',
      'The candidate display provenance does not exactly match the simple Roth conversion generator output.',
    );
  }
  return { ok: true, strategy };
}

/** The strategy of a candidate that only fills years up to a tax target. Null for all others. */
export function fillStrategyOf({ planPatch }: DecisionCandidate): FillStrategy | null {
  const strategies = planPatch?.['strategies'];
  if (!isPlainRecord(strategies)) return null;
  const { data } = rothConversionStrategySchema.safeParse(strategies['rothConversion']);
  if (data?.mode !== 'fillToTarget') return null;
  return isSameJson(planPatch, fillToTargetPatch(data)) ? data : null;
}

const refused = (field: string, detail: string): GeneratorFillTarget => ({
  ok: false,
  issue: { kind: 'invalidExploratoryCandidate', field, detail },
});
