/*
 * Measures collecting state tax facts for a traditional and a Roth account, with the plan and
 * amounts built once beforehand.
 */
import { samplePlan } from '../model/testing/samplePlan.ts';
import { stateRetirementEventsFromAccountAmounts } from './stateDistributionFacts.ts';

const plan = samplePlan();
const amounts = new Map([
  ['ira', 30_000],
  ['roth', 10_000],
]);

export const benches = {
  "two accounts' payments in the words of the states": () =>
    stateRetirementEventsFromAccountAmounts(plan, 2035, amounts, 'voluntary'),
};
