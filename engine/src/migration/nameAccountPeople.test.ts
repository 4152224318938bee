/*
 * Checks how opening a plan settles whose account it is, where the stored one leaves that open or
 * names someone who cannot be right. Each case changes a few accounts of the sample plan, opens
 * it, and compares both the person named and the repair reported, since a change must not go
 * unmentioned. The annuity cases turn on two things: who owns the account that pays, and who is
 * still alive in the year of the purchase.
 */
import { expect, test } from 'vitest';
import { samplePlan } from '../model/testing/samplePlan.ts';
import { migratePlanToCurrent } from './migratePlan.ts';
import { openedPlan, storedPlan } from './testing/storedPlan.ts';

const [ann, ben] = samplePlan().household.people;
/**
 * The sample's fourth account under a new id and owner, so that an annuity can be paid from an IRA
 * that is not Ann's.
 */
const benIra = {
  ...samplePlan().accounts[3],
  id: 'ben-ira',
  name: 'Ben IRA',
  ownerPersonId: 'ben',
};
const identity = { accountId: 'annuity', accountName: 'Ann annuity' };
const fromBenIra = { ...identity, fundingAccountId: 'ben-ira', fundingAccountName: 'Ben IRA' };

/** Ann lives until 2059 and Ben until 2052. */
test.each([
  {
    rule: 'an open owner is the first person',
    owner: null,
    purchase: ['nonQualified', 'savings', 2030],
    annuitant: 'ann',
    repair: {
      kind: 'guaranteedIncomeOwnerBackFilled',
      ...identity,
      accountType: 'annuity',
      ownerPersonId: 'ann',
      basis: 'firstPerson',
      movesFigures: false,
    },
  },
  {
    rule: 'a missing owner is open too, and an IRA pays for its owner',
    owner: undefined,
    purchase: ['qualified', 'ben-ira', 2030],
    annuitant: 'ben',
    repair: {
      kind: 'guaranteedIncomeOwnerBackFilled',
      ...identity,
      accountType: 'annuity',
      ownerPersonId: 'ben',
      basis: 'fundingAccountOwner',
      movesFigures: true,
    },
  },
  {
    rule: 'the spouse buys from the IRA of someone who has died',
    owner: null,
    purchase: ['qualified', 'ben-ira', 2053],
    annuitant: 'ann',
    repair: {
      kind: 'guaranteedIncomeOwnerBackFilled',
      ...identity,
      accountType: 'annuity',
      ownerPersonId: 'ann',
      basis: 'survivingSpouse',
      movesFigures: false,
    },
  },
  {
    rule: 'an open owner who has died by then gives way to the spouse',
    people: [ben, ann],
    owner: null,
    purchase: ['nonQualified', 'savings', 2053],
    annuitant: 'ann',
    repair: {
      kind: 'guaranteedIncomeOwnerBackFilled',
      ...identity,
      accountType: 'annuity',
      ownerPersonId: 'ann',
      basis: 'livingPerson',
      purchaseYear: 2053,
      movesFigures: true,
    },
  },
  {
    rule: 'a named owner gives way to the owner of the IRA',
    owner: 'ann',
    purchase: ['qualified', 'ben-ira', 2030],
    annuitant: 'ben',
    repair: {
      kind: 'annuityOwnerMatchedToFundingAccount',
      ...identity,
      fromOwnerPersonId: 'ann',
      toOwnerPersonId: 'ben',
      ...fromBenIra,
    },
  },
  {
    rule: 'a named owner who has died by then gives way to the surviving spouse',
    owner: 'ben',
    purchase: ['qualified', 'ben-ira', 2053],
    annuitant: 'ann',
    repair: {
      kind: 'annuityOwnerNamedSurvivingSpouse',
      ...identity,
      fromOwnerPersonId: 'ben',
      toOwnerPersonId: 'ann',
      ...fromBenIra,
      purchaseYear: 2053,
    },
  },
  {
    rule: 'the same for a purchase from savings',
    owner: 'ben',
    purchase: ['nonQualified', 'savings', 2053],
    annuitant: 'ann',
    repair: {
      kind: 'annuityOwnerNamedLivingPerson',
      ...identity,
      fromOwnerPersonId: 'ben',
      toOwnerPersonId: 'ann',
      purchaseYear: 2053,
      fromOwnerLastYearAlive: 2052,
    },
  },
  {
    rule: 'the last year alive is early enough',
    owner: 'ben',
    purchase: ['nonQualified', 'savings', 2052],
    annuitant: 'ben',
    repair: null,
  },
  {
    rule: 'an annuity that nobody lives to buy is dropped',
    owner: 'ann',
    purchase: ['nonQualified', 'savings', 2060],
    annuitant: undefined,
    repair: {
      kind: 'annuityPurchaseDropped',
      ...identity,
      annuitantPersonId: 'ann',
      annuitantLastYearAlive: 2059,
      purchaseYear: 2060,
      fundingAccountId: 'savings',
      fundingAccountName: 'Savings',
    },
  },
])('annuity: $rule', ({ people, owner, purchase, annuitant, repair }) => {
  // The tuple holds the tax qualification, the id of the paying account and the year. The year
  // decides who can be named: in 2052 Ben still can, in 2053 only Ann, and in 2060 nobody.
  const [taxQualification, fundingAccountId, year] = purchase;
  const annuity = {
    ownerPersonId: owner,
    purchase: { year, premium: 50_000, fundingAccountId, taxQualification },
  };
  // A case without `people` has Ann first. The order matters, because an open owner falls to the
  // first person unless the paying account or a death decides otherwise.
  const { plan, repairs } = openedPlan(
    storedPlan({
      household: { people: people ?? [ann, ben] },
      accounts: { annuity, 'ben-ira': benIra },
    }),
  );
  expect(repairs).toEqual(repair === null ? [] : [repair]);
  // A dropped annuity is not found, so its `annuitant` is expected to be undefined.
  expect(plan.accounts.find(({ id }) => id === 'annuity')?.ownerPersonId).toBe(annuitant);
});

// The debt takes the place of the savings account and gets the id `ira`, so two accounts answer to
// the id that the purchase names. The annuity must still find the IRA and go from Ben to its
// owner, Ann.
test('an IRA is found by an id that it shares with a debt', () => {
  const purchase = {
    year: 2030,
    premium: 1,
    fundingAccountId: 'ira',
    taxQualification: 'qualified',
  };
  const { plan, repairs } = openedPlan(
    storedPlan({
      accounts: {
        savings: { ...samplePlan().accounts[9], id: 'ira' },
        annuity: { ownerPersonId: 'ben', purchase },
      },
    }),
  );
  // The order of the repairs matters: the owner is matched while the id is still shared, and the
  // ids are separated afterwards.
  expect(repairs.map(({ kind }) => kind)).toEqual([
    'annuityOwnerMatchedToFundingAccount',
    'sharedIdSeparated',
  ]);
  expect(plan.accounts.find(({ id }) => id === 'annuity')?.ownerPersonId).toBe('ann');
});

test("a pension without an owner is the first person's", () => {
  const document = storedPlan({ accounts: { pension: { ownerPersonId: null } } });
  expect(openedPlan(document).repairs).toEqual([
    {
      kind: 'guaranteedIncomeOwnerBackFilled',
      accountId: 'pension',
      accountName: 'Ben pension',
      accountType: 'pension',
      ownerPersonId: 'ann',
      basis: 'firstPerson',
      movesFigures: false,
    },
  ]);
});

/**
 * The phase ends at an age, 65, so a schedule like this one needs a person whose age it follows.
 */
const contributionSchedule = [{ annualAmount: 1_000, fromAge: null, toAge: 65, escalationPct: 0 }];

// Someone is filled in only where the schedule has a phase and nobody is named yet. With no phases
// there is no age to follow, and `named` stays undefined.
test.each([
  {
    rule: 'a joint schedule follows the first person',
    savings: { contributionSchedule },
    named: 'ann',
  },
  { rule: 'a schedule without phases follows nobody', savings: { contributionSchedule: [] } },
  {
    rule: 'whoever is named stays',
    savings: { contributionSchedule, contributionScheduleAgeOf: 'ben' },
    named: 'ben',
  },
])('$rule', ({ savings, named }) => {
  const { plan, repairs } = openedPlan(storedPlan({ accounts: { savings } }));
  // The undefined member comes first so that the account's own overrides it. Without it,
  // `toMatchObject` would fail where the account lacks the member, even though undefined is
  // expected.
  expect({ contributionScheduleAgeOf: undefined, ...plan.accounts[0] }).toMatchObject({
    id: 'savings',
    contributionScheduleAgeOf: named,
  });
  // Ann is named only in the case where the migration fills someone in, so that is the one with a
  // repair.
  expect(repairs).toHaveLength(named === 'ann' ? 1 : 0);
});

test('what is no account stays for the parse to refuse', () => {
  // The pension lacks an owner, so it needs a repair after the null entry has been passed over.
  // The single issue, on `accounts.0`, shows that the null entry neither threw nor kept the
  // pension from being completed.
  const pension = { ...samplePlan().accounts[6], ownerPersonId: null };
  expect(migratePlanToCurrent(storedPlan({ accounts: [null, pension] }))).toMatchObject({
    reason: 'invalid_after_migration',
    issues: [expect.stringMatching(/^accounts\.0: /)],
  });
});
