/*
 * Builds a sample request that compares two plans of one household. Both plans share people,
 * accounts and expenses and differ only in their retirement actions, so differences in the results
 * come from those actions.
 */
import {
  part,
  sampleConversion,
  sampleQcd,
  sampleWithdrawal,
  traditionalIraFacts,
} from '../../../actions/testing/sampleRequests.ts';
import { ANN, householdPlan } from '../../../projection/simulate/testing/projected.ts';
import type { TaxCockpitRequest } from '../cockpit.ts';

/**
 * A couple of whom Ben dies first. The baseline draws from cash; the proposal converts and gives.
 */
export function proposedActions(lastAge = 95): TaxCockpitRequest {
  // Both were born in 1953 and turn 73 in 2026, the start year. Ben's planning age is one year
  // lower, which creates the survivor phase; a different `lastAge` moves both ends together.
  const ann = { ...ANN, dob: '1953-05-10', longevity: { planningAge: lastAge, source: 'manual' } };
  const ben = { ...ann, id: 'ben', longevity: { planningAge: lastAge - 1, source: 'manual' } };
  const household = {
    household: { filingStatus: 'marriedFilingJointly', people: [ann, ben] },
    accounts: [
      { id: 'ira', type: 'traditional', kind: 'ira', balance: 900_000, annualContribution: 0 },
      { id: 'roth', type: 'roth', kind: 'ira', balance: 0, annualContribution: 0 },
      { id: 'cash', type: 'cash', balance: 200_000, annualContribution: 0 },
    ],
    expenses: { baseAnnual: 50_000 },
    retirementActionEligibilityFacts: traditionalIraFacts(['ira'], [2023, 2024, 2025, 2026]),
  };
  const planned = (...retirementActions: object[]) =>
    householdPlan({ ...household, strategies: { retirementActions } });
  // Both conversions ask for more than the 900,000 with which the account starts, so the requested
  // amounts cannot be carried out in full. The last has an id of its own, because a view refuses
  // repeated action ids.
  return {
    baselinePlan: planned(sampleWithdrawal()),
    proposalPlan: planned(
      sampleQcd({ requestedAmount: 500_000, allocation: part('a', 'ira', 500_000) }),
      sampleConversion({
        requestedAmount: 2_000_000,
        executionDate: '2026-12-30',
        allocations: [part('a', 'ira', 2_000_000)],
      }),
      sampleConversion({
        actionId: 'Too much',
        requestedAmount: 200_000_000,
        executionDate: '2026-12-31',
        allocations: [part('a', 'ira', 200_000_000)],
      }),
    ),
    startYear: 2026,
    objectivePolicyId: 'protect-survivor-liquidity',
  };
}
