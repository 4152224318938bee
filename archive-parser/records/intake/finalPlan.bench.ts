import { samplePlan } from '#engine/model/testing/samplePlan.ts';
import { finalPlanOf } from './finalPlan.ts';

const plan = samplePlan();
const draftPlanJson = JSON.stringify(plan);
const overrides = Array.from({ length: 200 }, (_, index) => ({
  id: `cand-${index}`,
  target: `accounts[${index % plan.accounts.length}].name`,
  decision: { state: 'overridden', overrideValue: `Account ${index}` } as const,
}));

export const benches = {
  'a final plan with 200 overrides': () => finalPlanOf(draftPlanJson, overrides),
};
