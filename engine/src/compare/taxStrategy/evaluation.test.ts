/*
 * Checks what the evaluation parser and the comparison shape check accept and refuse, starting
 * from real data. Two plans are compared once at module level, and an evaluation is built from the
 * result, so building it without an error is already a precondition of each test here. The table
 * tests then change a single place of the evaluation or of the comparison and expect a refusal.
 * The remaining tests cover how disclosed limitations are kept apart from the caller's objects,
 * and when an action row without either side still counts.
 */
import { expect, test } from 'vitest';
import { maximizeAfterTaxEstate } from '../../decisions/objectivePolicies.ts';
import { taxCalculatorFor } from '../../tax/taxCalculator.ts';
import { compareScenarioPlans } from '../compareScenarioPlans.ts';
import { isScenarioPlanComparisonShape } from './comparisonShape.ts';
import { buildTaxStrategyEvaluation } from './evaluation.ts';
import { parseTaxStrategyEvaluation } from './evaluationSchema.ts';
import { changedAt } from './testing/changedAt.ts';
import { proposedActions } from './testing/proposedActions.ts';

const { baselinePlan, proposalPlan, startYear } = proposedActions(75);
const comparison = compareScenarioPlans(baselinePlan, proposalPlan, {
  startYear,
  taxCalculatorForPlan: taxCalculatorFor,
});
const built = { comparison, objective: maximizeAfterTaxEstate };
const evaluation = buildTaxStrategyEvaluation(built);

test('what is disclosed about an action stays its own', () => {
  const limitation = {
    ruleId: 'state',
    classification: 'x',
    errorDirection: 'y',
    note: 'No state.',
  };
  const disclosed = buildTaxStrategyEvaluation({
    ...built,
    actionLimitations: (action) => {
      // The frozen object is checked at a nested allocation, because a shallow freeze of the
      // action would leave its allocations open to change by the callback.
      expect(Object.isFrozen(action.sourceAllocations[0])).toBe(true);
      return action.kind === 'qcd' ? [limitation] : [];
    },
  });
  // Changing the caller's object after the build shows that the evaluation holds its own copy. The
  // first two actions are not of kind `qcd`, so they have no first limitation and give undefined.
  limitation.note = 'Changed later.';
  expect(disclosed.actions.map(({ limitations }) => limitations[0]?.note)).toEqual([
    undefined,
    undefined,
    'No state.',
  ]);
});

/**
 * Well formed in itself, so it is refused only because the comparison has no risk section.
 */
const stochastic = { pathCount: 1, seed: 1, model: '{}' };

// Each row gives a path, the value put there and a part of the expected message. Reversed actions
// fail at index 0 because actions are matched to rows by position, not by id.
test.each([
  ['provenance.startYear', 2027, 'must match comparison.provenance.startYear'],
  [
    'provenance.proposalSnapshotHash',
    evaluation.provenance.baselineSnapshotHash,
    'match comparison',
  ],
  ['comparison.moneyBasis.deltaConvention', 'other', "must be 'proposal-minus-baseline'"],
  ['provenance.parameterBasis.standInYears', [2026], 'must match stand-in years derived'],
  ['confidence.stochastic', stochastic, 'must be null when comparison.risk is null'],
  ['actions', evaluation.actions.toReversed(), 'actions.0: evaluation.actions[index] must match'],
  ['actions', [], 'actions: evaluation.actions length must match'],
  ['actions.1.reasons', [{}], 'actions.1.reasons.0.code'],
  ['actions.1.executedAmountCents', 1, 'actions.1.unexecutedAmountCents: Executed and unexecuted'],
  ['extra', 1, 'Unrecognized key'],
  ['comparison.headline', null, 'comparison: comparison is not a structurally valid'],
])('an evaluation with another %s is refused', (place, value, issue) => {
  const changed = changedAt(evaluation, place, value);
  expect(() => parseTaxStrategyEvaluation(changed)).toThrow(issue);
});

test.each([
  ['annual.0.year', 2027],
  ['annual.1.values.qcd', undefined],
  ['annual.1.values.qcd.delta', undefined],
  ['spending.funded.baseline', null],
  ['income.wages.baseline', '1'],
  ['withdrawals.further', Number.NaN],
  ['estate.byCategory.cash', 1],
  ['headline.moneyLasts.proposal', () => 1],
  ['risk', undefined],
  ['actionRows.0.baseline', undefined],
  ['actionRows.0.proposal', null],
  ['actionRows.0.proposal.actionId', 'another'],
  ['actionRows.0.proposal.kind', 'legacyAggregateQcd'],
  ['actionRows.0.proposal.sourceAllocations.0.unexecutedAmountCents', 1],
  ['actionRows.1.proposal.destinationAccountId', 'ira'],
  [
    'actionRows.0.baselineScheduleDiagnostics',
    [{ kind: 'duplicateActionId', actionId: 'x', inputIndexes: [0, 1] }],
  ],
])('a comparison with another %s is none', (place, value) => {
  // The unchanged comparison must pass first. Otherwise a row could succeed for a reason that has
  // nothing to do with its change.
  expect(isScenarioPlanComparisonShape(comparison)).toBe(true);
  expect(isScenarioPlanComparisonShape(changedAt(comparison, place, value))).toBe(false);
});

test('an action that neither plan has is told while its place in the year is in question', () => {
  const actionId = 'x';
  const diagnostic = { kind: 'duplicateActionId', actionId, inputIndexes: [0, 1] };
  const row = {
    actionId,
    baseline: null,
    proposal: null,
    baselineScheduleDiagnostics: [diagnostic],
    proposalScheduleDiagnostics: [],
  };
  expect(isScenarioPlanComparisonShape({ ...comparison, actionRows: [row] })).toBe(true);
  // Without the diagnostic the row tells nothing about its action. The shape check needs its
  // explicit length test here, since `every` is true for an empty list.
  const idle = { ...row, baselineScheduleDiagnostics: [] };
  expect(isScenarioPlanComparisonShape({ ...comparison, actionRows: [idle] })).toBe(false);
});
