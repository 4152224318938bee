import { expect, test } from 'vitest';
import type { Account, Plan } from '#engine/model/plan.ts';
import { samplePlan } from '#engine/model/testing/samplePlan.ts';
import { removeAccount, updateAccountField } from './accountWrites.ts';

type EligibilityFacts = NonNullable<Plan['retirementActionEligibilityFacts']>;
type AnnualTaxFacts = NonNullable<Plan['retirementActionAnnualTaxFacts']>;

/**
 * The sample plan with facts about Ann's IRA and about another one, and a filing record for each
 * person.
 */
function planWithFacts(): Plan {
  return {
    ...samplePlan(),
    retirementActionEligibilityFacts: {
      iraClassifications: [{ sourceAccountId: 'ira' }, { sourceAccountId: 'other' }],
      sepSimpleActivities: [{ sourceAccountId: 'ira' }],
      deductibleIraContributions: [{ donorPersonId: 'ann' }],
    } as EligibilityFacts,
    retirementActionAnnualTaxFacts: {
      ownedNonRothIraAnnualFilingSourceRecords: [
        { ownerPersonId: 'ann' },
        { ownerPersonId: 'ben' },
      ],
    } as AnnualTaxFacts,
  };
}

const indexOf = ({ accounts }: Plan, id: string) => accounts.findIndex((row) => row.id === id);

function factsLeft(plan: Plan) {
  const eligibility = plan.retirementActionEligibilityFacts;
  const annual = plan.retirementActionAnnualTaxFacts;
  return {
    classified: eligibility?.iraClassifications.map(({ sourceAccountId }) => sourceAccountId),
    activities: eligibility?.sepSimpleActivities.length,
    contributions: eligibility?.deductibleIraContributions.length,
    filed: annual?.ownedNonRothIraAnnualFilingSourceRecords.map((row) => row.ownerPersonId),
  };
}

const ALL = {
  classified: ['ira', 'other'],
  activities: 1,
  contributions: 1,
  filed: ['ann', 'ben'],
};
const WITHOUT_IRA = { classified: ['other'], activities: 0, contributions: 1, filed: ['ben'] };

test.each<[string, (plan: Plan, index: number) => void, object]>([
  ['a new name', (plan, index) => updateAccountField(plan, index, 'name', 'Rollover'), ALL],
  [
    'a new owner',
    (plan, index) => updateAccountField(plan, index, 'ownerPersonId', 'ben'),
    { ...ALL, filed: undefined },
  ],
  [
    'its change to a workplace plan',
    (plan, index) => updateAccountField(plan, index, 'kind', 'employer'),
    WITHOUT_IRA,
  ],
  [
    'its inheritance',
    (plan, index) =>
      updateAccountField(plan, index, 'inherited', {
        ownerDeathYear: 2025,
        decedentHadStartedRmds: false,
      }),
    WITHOUT_IRA,
  ],
  ['its removal', removeAccount, WITHOUT_IRA],
])('keeps those facts of an IRA that outlast %s', (_, edit, left) => {
  const plan = planWithFacts();
  edit(plan, indexOf(plan, 'ira'));
  expect(factsLeft(plan)).toEqual(left);
});

test.each(['roth', 'savings', 'nowhere'])('leaves filing sources alone without “%s”', (id) => {
  const plan = planWithFacts();
  const rows = plan.accounts.length;
  const index = indexOf(plan, id);
  removeAccount(plan, index === -1 ? rows : index);
  expect(factsLeft(plan)).toEqual(ALL);
  expect(plan.accounts).toHaveLength(index === -1 ? rows : rows - 1);
});

test('keeps after-tax money only on an IRA of one’s own', () => {
  const plan = samplePlan();
  const index = indexOf(plan, 'ira');
  updateAccountField(plan, index, 'nondeductibleBasis', 5000);
  updateAccountField(plan, index, 'balance', 7000);
  expect(plan.accounts[index]).toMatchObject({ balance: 7000, nondeductibleBasis: 5000 });
  updateAccountField(plan, index, 'kind', 'employer');
  expect(plan.accounts[index]).not.toHaveProperty('nondeductibleBasis');
});

test('names whose age the phases of a joint account follow, and only there', () => {
  const plan = samplePlan();
  const index = indexOf(plan, 'brokerage');
  const ageOf = () =>
    (plan.accounts[index] as Extract<Account, { type: 'taxable' }>).contributionScheduleAgeOf;
  const phase = { annualAmount: 5, fromAge: null, toAge: null, escalationPct: 0 };
  updateAccountField(plan, index, 'contributionSchedule', [phase]);
  expect(ageOf()).toBe('ann');
  updateAccountField(plan, index, 'contributionScheduleAgeOf', 'ben');
  expect(ageOf()).toBe('ben');
  updateAccountField(plan, index, 'ownerPersonId', 'ben');
  expect(plan.accounts[index]).not.toHaveProperty('contributionScheduleAgeOf');
  plan.household.people.pop();
  updateAccountField(plan, index, 'ownerPersonId', null);
  expect(plan.accounts[index]).not.toHaveProperty('contributionScheduleAgeOf');
});

test('an IRA has no type of employer plan', () => {
  const plan = samplePlan();
  const index = indexOf(plan, 'ira');
  updateAccountField(plan, index, 'kind', 'employer');
  updateAccountField(plan, index, 'employerPlanType', '401k');
  updateAccountField(plan, index, 'kind', 'ira');
  expect(plan.accounts[index]).not.toHaveProperty('employerPlanType');
});
