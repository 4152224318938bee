import { createEmptyPlan } from '../../model/emptyPlan.ts';
import { part, sampleConversion, sampleQcd, sampleWithdrawal } from '../testing/sampleRequests.ts';
import { evaluateRetirementActionEligibilityFromPlan } from './eligibility.ts';

const plan = createEmptyPlan({ name: 'Ten actions' });
const requests = Array.from({ length: 10 }, (_, index) => {
  const changes = { actionId: `${index}` };
  if (index < 4) return sampleWithdrawal({ ...changes, allocations: [part('a', 'cash')] });
  return index < 7 ? sampleConversion(changes) : sampleQcd(changes);
});

export const benches = {
  'eligibility of ten named actions': () =>
    requests.map((request) => evaluateRetirementActionEligibilityFromPlan(request, plan)),
};
