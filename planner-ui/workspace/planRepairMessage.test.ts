import { expect, test } from 'vitest';
import type { PlanRepair } from '#engine/migration/planRepairs.ts';
import { exampleOf } from '../examples/testing/exampleOf.ts';
import { planRepairMessage } from './planRepairMessage.ts';

const plan = exampleOf('example-couple');
const [alex = '', sam = ''] = plan.household.people.map(({ id }) => id);
const account = { accountId: 'a', accountName: '' };
const late = { ...account, accountName: 'Deferred', startAge: 88, latestPermittedStartAge: 80 };
const example = {
  exampleSourceId: 'coast-fire',
  contractCount: 3,
  firstYear: 2027,
  lastYear: 2029,
};

test.each<[PlanRepair, string]>([
  [
    { kind: 'accountOwnerBackFilled', ...account, ownerPersonId: sam },
    'An account was stored without an owner, and it is now owned by Sam. Open Accounts to assign it to someone else.',
  ],
  [
    {
      kind: 'guaranteedIncomeOwnerBackFilled',
      ...account,
      accountName: 'State pension',
      accountType: 'pension',
      ownerPersonId: alex,
      basis: 'firstPerson',
      movesFigures: false,
    },
    "State pension was stored as a joint pension. A pension belongs to the person who earned it, so it now belongs to Alex, the person listed first. It was already paid on Alex's age and life, so no figure changed. Open Accounts if Sam earned it.",
  ],
  [
    { kind: 'deferredAnnuityPurchaseStoodDown', ...late, latestPermittedStartAgeIfToggled: 85 },
    'Deferred was bought with pre-tax money and set to start paying at age 88. A purchase like this one has to start by age 80, and buying it as a QLAC would not keep the later start either: a QLAC has to start by age 85. No pre-tax purchase can wait until 88. The purchase was cleared and Deferred pays nothing, so the premium stayed in the account it would have come from and your figures change. Open Accounts to set it up again with an earlier start age.',
  ],
  [
    {
      kind: 'sharedIdSeparated',
      ...account,
      newAccountId: 'a-policy',
      renamedType: 'permanentLife',
      keptName: 'Savings',
      keptType: 'cash',
    },
    'An insurance policy and Savings were stored under one internal reference, so the plan showed one in place of the other in your year-by-year balances. The policy now has a reference of its own, and both are as you entered them, so your figures change. Open Accounts and Insurance to check both.',
  ],
  [
    { kind: 'exampleEditedContractsKept', ...example, scenario: { id: 's', name: 'Move' } },
    'The scenario "Move" writes premium tax credit details for 2027 to 2029 that were changed by hand from the example\'s. They are kept as entered. The scenario\'s year-by-year figures stay the same. Monte Carlo now counts these details on every simulated market at their entered dollars, which can move the success rate.',
  ],
])('%s', (repair, message) => {
  expect(plan && planRepairMessage(repair, plan)).toBe(message);
});
