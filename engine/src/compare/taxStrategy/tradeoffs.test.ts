import { expect, test } from 'vitest';
import { maximizeAfterTaxEstate } from '../../decisions/objectivePolicies.ts';
import type { RankedEvaluation } from '../../decisions/ranking.ts';
import { projectPlan } from '../../projection/projectPlan.ts';
import { ANN, householdPlan } from '../../projection/simulate/testing/projected.ts';
import { taxCalculatorFor } from '../../tax/taxCalculator.ts';
import { compareScenarioPlans } from '../compareScenarioPlans.ts';
import { buildTaxStrategyEvaluation } from './evaluation.ts';
import { buildTaxStrategyTradeoffs } from './tradeoffs.ts';
import { verifyTaxStrategyTradeoffsBinding } from './tradeoffsBinding.ts';

const options = { startYear: 2026, taxCalculatorForPlan: taxCalculatorFor };

/** People born in 1960, who live to these ages. */
function lifeOf(...ages: readonly number[]) {
  const people = ages.map((planningAge, index) => ({
    ...ANN,
    id: `p${index}`,
    longevity: { planningAge, source: 'manual' },
  }));
  const filingStatus = ages.length > 1 ? 'marriedFilingJointly' : 'single';
  const cash = {
    id: 'cash',
    type: 'cash',
    balance: 900_000,
    annualContribution: 0,
    ownerPersonId: 'p0',
  };
  return householdPlan({ household: { filingStatus, people }, accounts: [cash] });
}

test.each([
  ['one who lives alone', [90], [90], 'no-survivor-phase'],
  ['two who die in one year', [90, 90], [90, 90], 'no-survivor-phase'],
  ['a first death in another year', [90, 80], [90, 81], 'survivor-window-mismatch'],
  ['one plan that ends sooner', [90, 80], [88, 80], 'survivor-window-mismatch'],
  ['the same years alone', [90, 80], [90, 80], undefined],
])('%s', (_, before, after, reason) => {
  const [baseline, proposal] = [lifeOf(...before), lifeOf(...after)];
  const evaluation = buildTaxStrategyEvaluation({
    comparison: compareScenarioPlans(baseline, proposal, options),
    objective: maximizeAfterTaxEstate,
  });
  const baselineYears = projectPlan(baseline, options).result.years;
  const proposalYears = projectPlan(proposal, options).result.years;
  const tradeoffs = buildTaxStrategyTradeoffs({ evaluation, baselineYears, proposalYears });
  const { survivor } = tradeoffs.dimensions;
  expect(survivor).toMatchObject(
    reason === undefined
      ? { status: 'evidence', firstSurvivorYear: 2041, filingStatusPath: ['single'] }
      : { status: 'absent', reason },
  );
  const years = { baselineYears, proposalYears };
  verifyTaxStrategyTradeoffsBinding(tradeoffs, evaluation, years);
  const withoutYears = buildTaxStrategyTradeoffs({ evaluation });
  expect(() => verifyTaxStrategyTradeoffsBinding(withoutYears, evaluation, years)).toThrow(
    'survivor section diverges from derivation from supplied ledger years',
  );
  const twice = { baselineYears: [...baselineYears, ...baselineYears], proposalYears };
  expect(() => verifyTaxStrategyTradeoffsBinding(tradeoffs, evaluation, twice)).toThrow(
    'verifyTaxStrategyTradeoffsBinding: buildTaxStrategyTradeoffs: duplicate baseline year 2026',
  );
});

test('what was asked beyond the two projections is weighed too', () => {
  const plan = lifeOf(90);
  const comparison = compareScenarioPlans(plan, plan, {
    ...options,
    spendingCapacity: { maxSimulations: 4 },
    stochastic: {
      model: { type: 'lognormal', inflationMeanPct: 2, returnVolPct: 12 },
      pathCount: 3,
      seed: 5,
    },
  });
  const evaluation = buildTaxStrategyEvaluation({
    comparison,
    objective: maximizeAfterTaxEstate,
    alternatives: ['a', 'B'].map(ranked),
  });
  expect(evaluation.confidence.stochastic).toEqual({
    pathCount: 3,
    seed: 5,
    model: '{"inflationMeanPct":2,"returnVolPct":12,"type":"lognormal"}',
  });
  const tradeoffs = buildTaxStrategyTradeoffs({ evaluation });
  verifyTaxStrategyTradeoffsBinding(tradeoffs, evaluation);
  const { afterTaxSpending, successAdjustments, estate } = tradeoffs.dimensions;
  expect(afterTaxSpending.capacity?.maxBaseAnnual.delta).toBe(0);
  expect(successAdjustments?.successRate.adverse).toBe(false);
  expect(estate.percentiles?.estateP50.baseline).toBe(comparison.risk?.estateP50.baseline);
  expect(evaluation.alternatives.map(({ candidateId }) => candidateId)).toEqual(['a', 'B']);
  expect(tradeoffs.alternatives.map(({ candidateId }) => candidateId)).toEqual(['B', 'a']);

  const unasked = buildTaxStrategyEvaluation({
    comparison: { ...comparison, risk: null },
    objective: maximizeAfterTaxEstate,
  });
  const { provenance } = buildTaxStrategyTradeoffs({ evaluation: unasked });
  expect(() =>
    verifyTaxStrategyTradeoffsBinding({ ...tradeoffs, provenance, alternatives: [] }, unasked),
  ).toThrow('dimension metric successAdjustments diverges from evaluation.comparison');
});

function ranked(id: string) {
  const deltas = { endingAfterTaxEstate: 1, endingNetWorth: 2, lifetimeTax: 3, moneyLastsYears: 0 };
  const candidate = { id, label: 'Convert', source: 'generator', category: 'rothConversion' };
  const evaluation = { candidate, deltas, recommendationState: 'recommended' };
  const row = { evaluation, primaryValue: 1, eligible: true, lossReason: null };
  return row as unknown as RankedEvaluation;
}
