import { expect, test } from 'vitest';
import {
  sampleConversion,
  sampleQcd,
  sampleWithdrawal,
  traditionalIraFacts,
} from '../actions/testing/sampleRequests.ts';
import type { RetirementActionRequest } from '../model/retirementActions.ts';
import { ANN, householdPlan } from '../projection/simulate/testing/projected.ts';
import { taxCalculatorFor } from '../tax/taxCalculator.ts';
import type { DecisionCandidate } from './candidate.ts';
import {
  type CandidateEvaluationOptions,
  classifyRecommendationState,
  createDecisionContext,
  evaluateCandidate,
} from './evaluateCandidate.ts';

const account = { annualContribution: 0, annualReturnPct: 4 };
const household = {
  accounts: [
    { id: 'cash', type: 'cash', balance: 400_000, ...account },
    { id: 'ira', type: 'traditional', kind: 'ira', balance: 600_000, ...account },
    { id: 'roth', type: 'roth', kind: 'ira', balance: 0, ...account },
  ],
  expenses: { baseAnnual: 20_000 },
};
const plan = householdPlan(household);
const simulateOptions = { startYear: 2026, taxCalculator: taxCalculatorFor(plan) };
const context = createDecisionContext(plan, simulateOptions);

const evaluate = (
  change: Partial<DecisionCandidate>,
  options: CandidateEvaluationOptions = { isAggregateCalculation: true },
  ofHousehold = context,
) =>
  evaluateCandidate(
    ofHousehold,
    { id: 'c', source: 'search', category: 'roth', label: '', explanation: '', ...change },
    options,
  );
const conversions = Array.from({ length: 6 }, (_, index) => ({
  year: 2027 + index,
  amount: 40_000,
}));

test('cheap conversions leave heirs more, and are seen to be carried out', () => {
  const { deltas, recommendationState, conversionExecution } = evaluate({ conversions });
  expect(deltas.endingAfterTaxEstate).toBeGreaterThan(10_000);
  expect(recommendationState).toBe('beneficial');
  expect(conversionExecution).toMatchObject({ executedRatio: 1, executedByYear: conversions });
});

test('what changes nothing is neutral, and what costs is rejected', () => {
  expect(evaluate({}).recommendationState).toBe('neutral');
  const dearer = evaluate({ planPatch: { expenses: { baseAnnual: 60_000 } } });
  expect(dearer.recommendationState).toBe('rejected');
  expect(dearer.diagnostics).toEqual([
    expect.stringMatching(/^Money lasts \d+ year\(s\) less than the baseline\.$/),
    expect.stringMatching(/^Introduces portfolio depletion in 20\d\d\.$/),
  ]);
});

test('a change that no plan can take is told, not thrown', () => {
  const { recommendationState, diagnosticCauses } = evaluate({
    planPatch: { expenses: { baseAnnual: -1 } },
  });
  expect(recommendationState).toBe('diagnostic');
  expect(diagnosticCauses[0]).toMatch(/^This candidate can't be applied to the plan: /);
});

test('a schedule that names no accounts needs somebody who vouches for it', () => {
  const { recommendationState, diagnosticCauses } = evaluate({ conversions }, {});
  expect(recommendationState).toBe('diagnostic');
  expect(diagnosticCauses[0]).toMatch(/^Retirement-action candidate is untagged/);
});

test('a planned action is recommended only where the projection carries it out', () => {
  const evaluateAction = (request: RetirementActionRequest, ofHousehold = context) =>
    evaluate(
      {
        planPatch: { strategies: { retirementActions: [request] } },
        retirementActionReadiness: {
          state: 'identityComplete',
          actionRequestIds: [request.actionId],
        },
      },
      {},
      ofHousehold,
    );
  expect(evaluateAction(sampleWithdrawal()).diagnosticCauses).toEqual([]);
  // Nobody has said what kind of IRA the money comes out of.
  expect(evaluateAction(sampleConversion()).diagnosticCauses).toEqual([
    expect.stringMatching(/^Retirement-action request conversion does .* Blocking reasons: /),
  ]);

  // Gifts from an IRA are allowed from the age of 70½ on.
  const giving = householdPlan({
    ...household,
    household: { people: [{ ...ANN, dob: '1955-01-10' }] },
    retirementActionEligibilityFacts: traditionalIraFacts(['ira'], [2025, 2026]),
  });
  const donor = createDecisionContext(giving, simulateOptions);
  expect(evaluateAction(sampleQcd(), donor).diagnosticCauses).toEqual([]);
  expect(evaluateAction(sampleQcd()).diagnosticCauses).toEqual([
    expect.stringMatching(/^Retirement-action request gift does .* Blocking reasons: /),
  ]);
});

test('more was asked for than the accounts hold', () => {
  const { conversionExecution, diagnostics } = evaluate({
    conversions: [{ year: 2027, amount: 5_000_000 }],
  });
  expect(conversionExecution).toMatchObject({
    firstMateriallyUnexecutedYear: 2027,
    materialTotalShortfall: true,
  });
  expect(diagnostics[0]).toMatch(/^Your plan could not execute the requested conversion in 2027/);
});

test.each([
  [1, null, 'neutral'],
  [1.01, null, 'beneficial'],
  [-1.01, null, 'rejected'],
  [1.01, true, 'beneficial'],
  [0, true, 'diagnostic'],
  [-5, true, 'diagnostic'],
])('an estate change of %d with a schedule left undone (%s) is %s', (delta, undone, state) => {
  const conversionExecution = undone ? ({ materialTotalShortfall: true } as never) : null;
  expect(
    classifyRecommendationState({
      afterTaxEstateDelta: delta,
      conversionExecution,
      neutralToleranceDollars: 1,
    }),
  ).toBe(state);
});
