/*
 * Turns a baseline plan and a proposal into one comparison and three documents: an evaluation, a
 * view of opportunities and the tradeoffs. The evaluation is built first, since the other two
 * derive from it and are then verified against it. Each document is written as canonical JSON, and
 * its hash is taken from that text. An unknown objective or a failed verification throws, so no
 * partial result is returned.
 */
import { objectivePolicyForPlan } from '../../decisions/objectivePolicies.ts';
import type { Plan } from '../../model/planSchema.ts';
import { retirementActionKinds } from '../../model/retirementActions.ts';
import { simulatePlan } from '../../projection/simulate/simulatePlan.ts';
import { scenarioPlanSnapshotHash, textFingerprint } from '../../scenarios/planSnapshotHash.ts';
import { taxCalculatorFor } from '../../tax/taxCalculator.ts';
import { compareScenarioPlans, type ScenarioPlanComparison } from '../compareScenarioPlans.ts';
import { buildTaxStrategyEvaluation } from './evaluation.ts';
import {
  canonicalTaxStrategyEvaluationJson,
  type TaxStrategyEvaluation,
} from './evaluationSchema.ts';
import { verifyTaxOpportunityViewBinding } from './opportunityBinding.ts';
import { buildTaxOpportunityView } from './opportunityView.ts';
import {
  canonicalTaxOpportunityViewJson,
  type TaxOpportunityView,
} from './opportunityViewSchema.ts';
import { isTaxObjectivePolicyId } from './storedFormat.ts';
import { buildTaxStrategyTradeoffs } from './tradeoffs.ts';
import { verifyTaxStrategyTradeoffsBinding } from './tradeoffsBinding.ts';
import { canonicalTaxStrategyTradeoffsJson, type TaxStrategyTradeoffs } from './tradeoffsSchema.ts';

export interface TaxCockpitRequest {
  readonly baselinePlan: Plan;
  readonly proposalPlan: Plan;
  readonly startYear: number;
  /** Any text. `computeTaxCockpit` throws unless it is the id of an objective. */
  readonly objectivePolicyId: string;
}

export interface TaxCockpitResult {
  readonly comparison: ScenarioPlanComparison;
  readonly evaluation: TaxStrategyEvaluation;
  readonly view: TaxOpportunityView;
  readonly tradeoffs: TaxStrategyTradeoffs;
  /** The hash of `evaluationJson`. Tax checklists store the JSON texts and their hashes. */
  readonly evaluationHash: string;
  /**
   * Taken from `viewJson`, as `tradeoffsHash` is from `tradeoffsJson`; the texts must be kept to
   * the letter for the hashes to match.
   */
  readonly viewHash: string;
  readonly tradeoffsHash: string;
  readonly evaluationJson: string;
  readonly viewJson: string;
  readonly tradeoffsJson: string;
  /**
   * The snapshot hashes are taken from the plans as they were passed in, including yearly totals
   * that `comparison` leaves out.
   */
  readonly baselineSnapshotHash: string;
  readonly proposalSnapshotHash: string;
}

/** What a proposal changes in tax, and which of its actions an adviser can carry out. */
export function computeTaxCockpit({
  baselinePlan,
  proposalPlan,
  startYear,
  objectivePolicyId,
}: TaxCockpitRequest): TaxCockpitResult {
  // Comes before the comparison and the projections, so a missing choice costs no simulation.
  if (!isTaxObjectivePolicyId(objectivePolicyId)) {
    throw new Error('Objective policy must be chosen before the cockpit can build.');
  }
  // Filtered before the evaluation is built, so the evaluation, the documents made from it and the
  // returned `comparison` agree on the rows.
  const comparison = withNamedActions(
    compareScenarioPlans(baselinePlan, proposalPlan, {
      startYear,
      taxCalculatorForPlan: taxCalculatorFor,
    }),
  );
  // Uses the start year and the tax calculators that the comparison gets too; other settings here
  // could give years that don't match its figures.
  const yearsOf = (plan: Plan) =>
    simulatePlan(plan, { startYear, taxCalculator: taxCalculatorFor(plan) }).years;
  const years = { baselineYears: yearsOf(baselinePlan), proposalYears: yearsOf(proposalPlan) };

  const objective = objectivePolicyForPlan(objectivePolicyId, proposalPlan);
  const evaluation = buildTaxStrategyEvaluation({ comparison, objective });
  const view = buildTaxOpportunityView({ evaluation, proposalYears: years.proposalYears });
  verifyTaxOpportunityViewBinding(view, evaluation);
  const tradeoffs = buildTaxStrategyTradeoffs({ evaluation, ...years });
  verifyTaxStrategyTradeoffsBinding(tradeoffs, evaluation, years);

  const evaluationJson = canonicalTaxStrategyEvaluationJson(evaluation);
  const viewJson = canonicalTaxOpportunityViewJson(view);
  const tradeoffsJson = canonicalTaxStrategyTradeoffsJson(tradeoffs);
  return {
    comparison,
    evaluation,
    view,
    tradeoffs,
    evaluationHash: textFingerprint(evaluationJson),
    viewHash: textFingerprint(viewJson),
    tradeoffsHash: textFingerprint(tradeoffsJson),
    evaluationJson,
    viewJson,
    tradeoffsJson,
    baselineSnapshotHash: scenarioPlanSnapshotHash(baselinePlan),
    proposalSnapshotHash: scenarioPlanSnapshotHash(proposalPlan),
  };
}

/**
 * Leaves out the yearly totals of older plans: they name no accounts, so nobody can carry them out.
 */
function withNamedActions(comparison: ScenarioPlanComparison): ScenarioPlanComparison {
  // Widened to strings because `includes` on a narrower list wouldn't accept a `side.kind` from
  // outside it.
  const named: readonly string[] = retirementActionKinds;
  // A null side doesn't count against the row, but one side with an unlisted kind is enough to
  // drop it. The given comparison stays as it is, because `filter` makes a new array.
  return {
    ...comparison,
    actionRows: comparison.actionRows.filter(({ baseline, proposal }) =>
      [baseline, proposal].every((side) => side === null || named.includes(side.kind)),
    ),
  };
}
