/*
 * Assembles a tax strategy evaluation from a finished comparison of two plans and the caller's
 * objective and disclosures. The comparison is checked first, because the provenance, actions and
 * confidence are derived from it while the document is put together. The assembled object then
 * goes through the same parser that reads stored evaluations, so a new document has to keep the
 * same rules as an old one.
 */
import type { ObjectivePolicy } from '../../decisions/objectivePolicies.ts';
import type { RankedEvaluation } from '../../decisions/ranking.ts';
import { cloneJson } from '../../foundation/jsonValues.ts';
import { deepFreeze } from '../../foundation/plainData.ts';
import { PARAMETER_DATA_AS_OF, PARAMETER_DATA_BASIS } from '../../params/dataEdition.ts';
import { ENGINE_VERSION } from '../../version.ts';
import type { ScenarioActionRow } from '../actionRows.ts';
import type { ScenarioPlanComparison } from '../compareScenarioPlans.ts';
import type { Limitation } from './actionShape.ts';
import { isScenarioPlanComparisonShape } from './comparisonShape.ts';
import {
  confidenceFromComparison,
  parseTaxStrategyEvaluation,
  proposalActionRows,
  standInYearsFromComparison,
  type TaxStrategyEvaluation,
} from './evaluationSchema.ts';
import {
  CURRENT_TAX_STRATEGY_EVALUATION_VERSION,
  TAX_STRATEGY_EVALUATION_KIND,
} from './storedFormat.ts';

export interface TaxStrategyEvaluationInput {
  readonly comparison: ScenarioPlanComparison;
  readonly objective: Pick<ObjectivePolicy, 'id' | 'label' | 'primaryMetricLabel'>;
  /**
   * Called once for each action that the proposal plans, in row order. Without it, each action
   * gets an empty list.
   */
  readonly actionLimitations?: (action: ScenarioActionRow) => readonly Limitation[];
  readonly constraints?: readonly string[];
  readonly alternatives?: readonly RankedEvaluation[];
  readonly limitations?: readonly Limitation[];
}

/**
 * Builds the document on which the view and the tradeoffs rest: two compared plans, and the actions
 * that the proposal plans.
 */
export function buildTaxStrategyEvaluation({
  comparison,
  objective,
  actionLimitations = () => [],
  constraints = [],
  alternatives = [],
  limitations = [],
}: TaxStrategyEvaluationInput): TaxStrategyEvaluation {
  // The parser checks the shape again, but that would come too late: the helpers below read
  // `annual`, `actionRows` and `risk` before the parser is called.
  if (!isScenarioPlanComparisonShape(comparison)) {
    throw new Error(
      'buildTaxStrategyEvaluation: comparison is not a structurally valid ScenarioPlanComparison',
    );
  }
  return parseTaxStrategyEvaluation({
    kind: TAX_STRATEGY_EVALUATION_KIND,
    version: CURRENT_TAX_STRATEGY_EVALUATION_VERSION,
    provenance: {
      startYear: comparison.provenance.startYear,
      baselineSnapshotHash: comparison.provenance.baselineSnapshotHash,
      proposalSnapshotHash: comparison.provenance.proposalSnapshotHash,
      engineVersion: ENGINE_VERSION,
      parameterBasis: {
        dataAsOf: PARAMETER_DATA_AS_OF,
        basis: PARAMETER_DATA_BASIS,
        standInYears: standInYearsFromComparison(comparison, PARAMETER_DATA_AS_OF),
      },
    },
    objective: {
      policyId: objective.id,
      label: objective.label,
      primaryMetricLabel: objective.primaryMetricLabel,
    },
    comparison,
    actions: proposalActionRows(comparison).map((row) => ({
      ...row,
      limitations: actionLimitations(deepFreeze(cloneJson(row))),
    })),
    constraints,
    alternatives: alternatives.map(alternativeFromRanked),
    limitations,
    confidence: confidenceFromComparison(comparison),
  });
}

function alternativeFromRanked({
  evaluation: { candidate, recommendationState, deltas },
  primaryValue,
  eligible,
  lossReason,
}: RankedEvaluation): TaxStrategyEvaluation['alternatives'][number] {
  // Members are picked one by one because `alternativeSchema` is strict: a further member of the
  // candidate or of its deltas would make the whole evaluation invalid.
  return {
    candidateId: candidate.id,
    label: candidate.label,
    source: candidate.source,
    category: candidate.category,
    recommendationState,
    primaryValue,
    eligible,
    lossReason,
    deltas: {
      endingAfterTaxEstate: deltas.endingAfterTaxEstate,
      endingNetWorth: deltas.endingNetWorth,
      lifetimeTax: deltas.lifetimeTax,
      moneyLastsYears: deltas.moneyLastsYears,
    },
  };
}
