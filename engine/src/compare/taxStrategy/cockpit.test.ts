/*
 * Runs the whole cockpit once for a sample request and checks its documents against each other.
 * Reading the JSON texts back must give the hashes that were reported. Later tests alter one place
 * in the view, the tradeoffs or the evaluation and expect the binding checks to refuse the pair.
 * Two more requests show that yearly totals are left out and that a missing objective stops the
 * work early.
 */
import { expect, test } from 'vitest';
import { retirementActionRequestSchema } from '../../model/retirementActions.ts';
import { computeTaxCockpit, type TaxCockpitRequest } from './cockpit.ts';
import { parseTaxStrategyEvaluation, taxStrategyEvaluationHash } from './evaluationSchema.ts';
import { verifyTaxOpportunityViewBinding } from './opportunityBinding.ts';
import { parseTaxOpportunityView, taxOpportunityViewHash } from './opportunityViewSchema.ts';
import { changedAt } from './testing/changedAt.ts';
import { proposedActions } from './testing/proposedActions.ts';
import { verifyTaxStrategyTradeoffsBinding } from './tradeoffsBinding.ts';
import { parseTaxStrategyTradeoffs, taxStrategyTradeoffsHash } from './tradeoffsSchema.ts';

/**
 * The tests share these values, so none may write into them. They are made while the file loads;
 * if that throws, no test runs.
 */
const request = proposedActions();
const cockpit = computeTaxCockpit(request);
const evaluation = parseTaxStrategyEvaluation(JSON.parse(cockpit.evaluationJson));
const view = parseTaxOpportunityView(JSON.parse(cockpit.viewJson));
const tradeoffs = parseTaxStrategyTradeoffs(JSON.parse(cockpit.tradeoffsJson));

test('the stored texts are read as the documents that were made', () => {
  // Hashes the parsed document, not the stored text, so parsing must not change anything that
  // counts towards the hash.
  expect(taxStrategyEvaluationHash(evaluation)).toBe(cockpit.evaluationHash);
  expect(taxOpportunityViewHash(view)).toBe(cockpit.viewHash);
  expect(taxStrategyTradeoffsHash(tradeoffs)).toBe(cockpit.tradeoffsHash);
  expect(evaluation.provenance).toMatchObject({
    baselineSnapshotHash: cockpit.baselineSnapshotHash,
    proposalSnapshotHash: cockpit.proposalSnapshotHash,
  });
  expect(cockpit.evaluation.comparison).toBe(cockpit.comparison);
  // A second run must give equal texts and hashes, so nothing in them may depend on the clock or
  // on chance.
  expect(computeTaxCockpit(request)).toEqual(cockpit);
});

test('the proposal’s actions are told, and not what it dropped', () => {
  expect(cockpit.comparison.actionRows.map(({ actionId }) => actionId)).toEqual([
    'Too much',
    'conversion',
    'gift',
    'withdrawal',
  ]);
  // `toMatchObject` also compares the length of an array, so this shows that 'withdrawal', a row
  // of the comparison, has no entry in the view.
  expect(view.actions).toMatchObject([
    { actionId: 'Too much', readiness: 'nonActionable', executedAmountCents: 0 },
    { actionId: 'conversion', readiness: 'actionable', executedAmountCents: 2_000_000 },
    { actionId: 'gift', readiness: 'actionable', executedAmountCents: 500_000 },
  ]);
});

const viewed = 'verifyTaxOpportunityViewBinding: ';

// Places are dotted paths with array indexes: the first year is 2026, so `years.3` is 2029.
// `toThrow` looks for the text within the message, so an expected refusal may leave out its end.
test.each([
  ['years.3.ledger.magi', 1, 'year 2029 ledger.magi diverges from evaluation.comparison.annual'],
  ['years.0.rmdPressure.qcd', 1, 'year 2026 rmdPressure.qcd diverges from evaluation.comparison'],
  ['years.0.year', 1999, 'years diverge from evaluation.comparison.annual (year 1999)'],
  ['actions.0.reasons', [], 'actions diverge from evaluation (action Too much)'],
  ['actions', view.actions.slice(1), 'actions diverge from evaluation'],
  ['provenance.startYear', 2027, 'provenance fields diverge from evaluation.provenance'],
  ['limitations', [{}], 'limitations diverge from evaluation.limitations'],
])('a view with another %s is refused', (place, value, refusal) => {
  const changed = changedAt(view, place, value);
  expect(() => verifyTaxOpportunityViewBinding(changed, evaluation)).toThrow(viewed + refusal);
});

const weighed = 'verifyTaxStrategyTradeoffsBinding: ';
/**
 * Gives a metric that agrees with itself: (1, 2, 'lower', true) has delta 1, and a rise is adverse
 * where lower is better. It thus satisfies the rules on delta and sign, and is refused only for
 * differing from the evaluation.
 */
const metric = (baseline: number, proposal: number, betterDirection: string, adverse: boolean) => ({
  baseline,
  proposal,
  delta: proposal - baseline,
  betterDirection,
  adverse,
});

test.each([
  ['dimensions.lifetimeTax.lifetimeTax.adverse', null, 'adverse must match the sign rule'],
  ['dimensions.lifetimeTax.lifetimeTax.delta', 5, 'delta must equal proposal − baseline'],
  [
    'dimensions.estate.heirTax',
    metric(1, 2, 'lower', true),
    `${weighed}dimension metric estate.heirTax diverges from evaluation.comparison`,
  ],
  [
    'dimensions.survivor.tax',
    metric(1, 2, 'lower', true),
    `${weighed}dimension metric survivor.tax diverges from evaluation.comparison`,
  ],
  [
    'dimensions.survivor.firstSurvivorYear',
    2099,
    `${weighed}survivor.firstSurvivorYear is not present in evaluation.comparison.annual`,
  ],
  ['objective.label', 'Save tax', `${weighed}objective diverges from evaluation.objective`],
])('tradeoffs with another %s are refused', (place, value, refusal) => {
  const changed = changedAt(tradeoffs, place, value);
  expect(() => verifyTaxStrategyTradeoffsBinding(changed, evaluation)).toThrow(refusal);
});

test('no document belongs to an evaluation with another figure', () => {
  const place = 'comparison.annual.0.values.tax.baseline';
  // Both documents carry the hash of the evaluation they were made from, so changing a single
  // figure is enough to part them from it.
  const other = changedAt(evaluation, place, 1);
  const refusal = 'provenance.evaluationHash does not match taxStrategyEvaluationHash(evaluation)';
  expect(() => verifyTaxOpportunityViewBinding(view, other)).toThrow(viewed + refusal);
  expect(() => verifyTaxStrategyTradeoffsBinding(tradeoffs, other)).toThrow(weighed + refusal);
});

test('an older plan’s yearly totals are no actions to carry out', () => {
  // Its kind isn't among `retirementActionKinds`, so `withNamedActions` drops the row before the
  // evaluation is built.
  const total = retirementActionRequestSchema.parse({
    actionId: 'total',
    kind: 'legacyAggregateQcd',
    year: 2026,
    requestedAmount: 500,
    provenance: { source: 'migration' },
    legacyField: 'qcdAnnual',
  });
  const { proposalPlan } = request;
  const retirementActions = [...proposalPlan.strategies.retirementActions, total];
  const strategies = { ...proposalPlan.strategies, retirementActions };
  const { evaluation: older } = computeTaxCockpit({
    ...request,
    proposalPlan: { ...proposalPlan, strategies },
  });
  expect(older.actions).toEqual(evaluation.actions);
});

test('without an aim nothing is projected', () => {
  // An empty plan can't be projected. Getting the message about the objective therefore shows that
  // this is checked first.
  const broken = { ...request, baselinePlan: {} } as TaxCockpitRequest;
  const refusal = 'Objective policy must be chosen before the cockpit can build.';
  expect(() => computeTaxCockpit({ ...broken, objectivePolicyId: '' })).toThrow(refusal);
});
