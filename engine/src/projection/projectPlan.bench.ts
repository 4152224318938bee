import { sampleWithdrawal } from '../actions/testing/sampleRequests.ts';
import { createMarketModel } from '../markets/createMarketModel.ts';
import { buildLognormalModelConfigForPlan } from '../markets/lognormalMarketOfPlan.ts';
import type { Plan } from '../model/planSchema.ts';
import { runMonteCarloPaths } from '../montecarlo/monteCarloPaths.ts';
import { taxCalculatorFor } from '../tax/taxCalculator.ts';
import { simulatePlan } from './simulate/simulatePlan.ts';
import { ANN, householdPlan } from './simulate/testing/projected.ts';

const account = (id: string, type: string, balance: number, members = {}) => ({
  id,
  type,
  balance,
  annualContribution: 0,
  annualReturnPct: null,
  ...members,
});
const plan = householdPlan({
  household: {
    filingStatus: 'marriedFilingJointly',
    state: 'PA',
    people: [ANN, { ...ANN, id: 'ben', name: 'Ben', dob: '1962-01-31', sex: 'male' }],
  },
  accounts: [
    account('cash', 'cash', 40_000),
    account('brokerage', 'taxable', 400_000, { costBasis: 250_000, dividendYieldPct: 2 }),
    account('ira', 'traditional', 700_000, { kind: 'ira' }),
    account('roth', 'roth', 150_000, { kind: 'ira' }),
  ],
  expenses: { baseAnnual: 70_000 },
  assumptions: { inflationPct: 2.5, defaultReturnPct: 5 },
});
const ofAnn = householdPlan({
  accounts: [
    account('cash', 'cash', 300_000),
    account('ira', 'traditional', 700_000, { kind: 'ira', nondeductibleBasis: 90_000 }),
  ],
  expenses: { baseAnnual: 60_000 },
});
const withActions = householdPlan({
  accounts: [account('cash', 'cash', 300_000)],
  strategies: {
    retirementActions: Array.from({ length: 10 }, (_, index) =>
      sampleWithdrawal({ actionId: `withdrawal-${index}`, executionSequence: index + 1 }),
    ),
  },
});
const yearOf = (of: Plan) => () =>
  simulatePlan(of, { startYear: 2026, horizonEndYear: 2026, taxCalculator: taxCalculatorFor(of) });

const options = { startYear: 2026, horizonEndYear: 2065, taxCalculator: taxCalculatorFor(plan) };

const model = createMarketModel(buildLognormalModelConfigForPlan(plan, 12));

const inMarkets = (pathCount: number) => () =>
  runMonteCarloPaths(plan, { ...options, seed: 1, pathCount, model });

export const benches = {
  'forty years of a plain couple': () => simulatePlan(plan, options),
  'forty years in a hundred random markets': inMarkets(100),
  'a year of an IRA that was taxed in part': yearOf(ofAnn),
  'a year with ten planned actions': yearOf(withActions),
};

export const firstCalls = {
  'forty years in the first thousand random markets of a process': inMarkets(1_000),
};
