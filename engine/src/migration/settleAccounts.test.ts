/*
 * Opens stored plans through the migration and checks what becomes of accounts the household could
 * not use as stored: joint retirement accounts, lump sums with an unusable target, and annuity
 * purchases that start too late or draw on inherited money. The tests change the sample plan by
 * account, then mostly compare both the reported repairs and the resulting account. The accounts
 * are read by position, so the expectations depend on the order of the sample plan.
 */
import { expect, test } from 'vitest';
import { samplePlan } from '../model/testing/samplePlan.ts';
import { migratePlanToCurrent } from './migratePlan.ts';
import { openedPlan, storedPlan } from './testing/storedPlan.ts';

/**
 * The template for the accounts below. Its position is also the 3 in the issue path
 * `accounts.3.ownerPersonId`.
 */
const ira = samplePlan().accounts[3];
/**
 * The rules look at whether this member exists, not at its contents.
 */
const inherited = { ownerDeathYear: 2022, decedentHadStartedRmds: false };
const jointIra = { ...ira, id: 'joint-ira', name: 'Joint IRA', ownerPersonId: null };
const benIra = { ...ira, id: 'ben-ira', name: 'Ben IRA', ownerPersonId: 'ben' };
/**
 * Stored under two keys further down, so that two rows have the same id.
 */
const twoRows = { ...benIra, id: 'two-rows', name: 'Two rows' };
/**
 * Belongs to Ben like his own IRA, so that inheritance is the one reason to refuse it.
 */
const inheritedIra = { ...benIra, id: 'inherited', name: 'Inherited IRA', inherited };

test("a joint retirement account becomes the first person's", () => {
  const joint = { ownerPersonId: null };
  // Savings is made joint as well but appears in no repair, because its type may stay joint.
  const document = storedPlan({
    accounts: { ira: joint, roth: joint, hsa: joint, savings: joint },
  });
  const { plan, repairs } = openedPlan(document);
  // The owner is the first person even for the account named after Ben, as the rule does not read
  // names.
  const repair = { kind: 'accountOwnerBackFilled', ownerPersonId: 'ann' };
  expect(repairs).toEqual([
    { ...repair, accountId: 'ira', accountName: 'Ann IRA' },
    { ...repair, accountId: 'roth', accountName: 'Ann Roth' },
    { ...repair, accountId: 'hsa', accountName: 'Ben HSA' },
  ]);
  expect(plan.accounts.slice(3, 6).map(({ ownerPersonId }) => ownerPersonId)).toEqual([
    'ann',
    'ann',
    'ann',
  ]);
});

test('whose an account is that names no owner at all only the user can say', () => {
  // Null means joint, undefined means unknown. Nothing is filled in here, so the plan fails
  // validation after its migration.
  const document = storedPlan({ accounts: { ira: { ownerPersonId: undefined } } });
  expect(migratePlanToCurrent(document)).toMatchObject({
    reason: 'invalid_after_migration',
    issues: [expect.stringMatching(/^accounts\.3\.ownerPersonId: /)],
  });
});

// The cases follow the order of the checks. A missing id or account comes first, and its name is
// null. Then come targets that are not a usable traditional account, where inherited ones have a
// kind of their own and `two-rows` fails because its id is ambiguous. The owner is compared last,
// and the joint IRA counts as Ann's, the first person's.
test.each([
  { rolloverAccountId: 'ben-ira', repair: null },
  {
    rolloverAccountId: 'ira',
    repair: {
      kind: 'lumpSumElectionDroppedSpouseTarget',
      targetAccountId: 'ira',
      targetAccountName: 'Ann IRA',
      ownerPersonId: 'ben',
      targetOwnerPersonId: 'ann',
    },
  },
  {
    rolloverAccountId: 'joint-ira',
    repair: {
      kind: 'lumpSumElectionDroppedSpouseTarget',
      targetAccountId: 'joint-ira',
      targetAccountName: 'Joint IRA',
      ownerPersonId: 'ben',
      targetOwnerPersonId: 'ann',
    },
  },
  {
    rolloverAccountId: 'inherited',
    repair: {
      kind: 'lumpSumElectionDroppedInheritedTarget',
      targetAccountId: 'inherited',
      targetAccountName: 'Inherited IRA',
    },
  },
  {
    rolloverAccountId: 'savings',
    repair: {
      kind: 'lumpSumElectionDroppedTargetUnavailable',
      targetAccountId: 'savings',
      targetAccountName: 'Savings',
    },
  },
  {
    rolloverAccountId: 'two-rows',
    repair: {
      kind: 'lumpSumElectionDroppedTargetUnavailable',
      targetAccountId: 'two-rows',
      targetAccountName: 'Two rows',
    },
  },
  {
    rolloverAccountId: 'closed',
    repair: {
      kind: 'lumpSumElectionDroppedTargetUnavailable',
      targetAccountId: 'closed',
      targetAccountName: null,
    },
  },
  {
    rolloverAccountId: undefined,
    repair: {
      kind: 'lumpSumElectionDroppedTargetUnavailable',
      targetAccountId: null,
      targetAccountName: null,
    },
  },
])("a lump sum of Ben's pension into $rolloverAccountId", ({ rolloverAccountId, repair }) => {
  const lumpSumOffer = { amount: 200_000, electionYear: 2028 };
  const lumpSumElection = { rolloverAccountId };
  const { plan, repairs } = openedPlan(
    storedPlan({
      accounts: {
        pension: { lumpSumOffer, lumpSumElection },
        'joint-ira': jointIra,
        'ben-ira': benIra,
        inherited: inheritedIra,
        'two-rows': twoRows,
        'second row': twoRows,
      },
    }),
  );
  // The joint IRA is part of the plan in all cases, so its own repair is expected even where the
  // election stays.
  const ofJointIra = { accountId: 'joint-ira', accountName: 'Joint IRA' };
  expect(repairs).toEqual([
    ...(repair === null ? [] : [{ accountId: 'pension', accountName: 'Ben pension', ...repair }]),
    { kind: 'accountOwnerBackFilled', ...ofJointIra, ownerPersonId: 'ann' },
  ]);
  // `toMatchObject` wants an expected member to exist even if its value is undefined. The default
  // before the spread provides it when the election was dropped, and a kept election would
  // overwrite it.
  expect({ lumpSumElection: undefined, ...plan.accounts[6] }).toMatchObject({
    id: 'pension',
    lumpSumOffer,
    lumpSumElection: repair === null ? lumpSumElection : undefined,
  });
});

// Required distributions start at 75 for those born in 1962, and long before 2030 for the others.
test.each([
  { born: '1962-12-03', year: 2030, qlac: true, startAge: 86, latest: null },
  { born: '1962-12-03', year: 2030, qlac: true, startAge: 87, latest: [86, 76] },
  { born: '1962-11-30', year: 2030, qlac: true, startAge: 86, latest: [85, 76] },
  { born: '1950-12-03', year: 2030, qlac: true, startAge: 87, latest: [86, 80] },
  { born: '1950-12-03', year: 2030, qlac: false, startAge: 82, latest: [80, 86] },
  { born: '1940-06-01', year: 2030, qlac: true, startAge: 90, latest: [85, 90] },
  { born: '1940-06-01', year: 2040, qlac: true, startAge: 90, latest: [85, 95] },
])(
  'an annuity of someone born $born, bought in $year (QLAC: $qlac), from age $startAge',
  ({ born, year, qlac, startAge, latest }) => {
    const { people } = samplePlan().household;
    // The birth date decides both limits: the month counts for a QLAC, the year for other
    // qualified annuities.
    const ben = { ...people[1], dob: born, longevity: { planningAge: 100, source: 'manual' } };
    // Paid from Ben's own IRA, so the rule on inherited money has nothing to change and the start
    // age alone decides.
    const purchase = {
      year,
      premium: 50_000,
      fundingAccountId: 'ben-ira',
      taxQualification: 'qualified',
      qlac,
    };
    const { plan, repairs } = openedPlan(
      storedPlan({
        household: { people: [people[0], ben] },
        accounts: { annuity: { ownerPersonId: 'ben', startAge, purchase }, 'ben-ira': benIra },
      }),
    );
    // The first number in `latest` is the limit for the annuity as stored, the second the limit if
    // `qlac` were switched, capped at `ANNUITY_MAX_START_AGE`. Born in December 1962, a QLAC may
    // start at 86 but not at 87, so the limit itself is still allowed.
    expect(repairs).toEqual(
      latest === null
        ? []
        : [
            {
              kind: qlac ? 'qlacPurchaseStoodDown' : 'deferredAnnuityPurchaseStoodDown',
              accountId: 'annuity',
              accountName: 'Ann annuity',
              startAge,
              latestPermittedStartAge: latest[0],
              latestPermittedStartAgeIfToggled: latest[1],
            },
          ],
    );
    // A dropped purchase also sets the monthly amount to 0, since nothing was bought that could
    // pay it. Otherwise the 500 of the sample plan remains.
    expect({ purchase: undefined, ...plan.accounts[7] }).toMatchObject(
      latest === null
        ? { purchase, monthlyAmount: 500 }
        : { purchase: undefined, monthlyAmount: 0 },
    );
  },
);

// The first case offers two accounts of Ben's, of which the earlier one must be chosen. In the
// second the plan still has Ann's IRA, which is not used because she is not the annuitant.
test.each([
  {
    rule: "moves to the annuitant's first own account",
    own: { 'ben-ira': benIra, second: { ...benIra, id: 'second', name: 'Second' } },
    repair: {
      kind: 'annuityPremiumRetargeted',
      toAccountId: 'ben-ira',
      toAccountName: 'Ben IRA',
    },
  },
  {
    rule: 'is not paid where the annuitant has none',
    own: {},
    repair: { kind: 'annuityPurchaseStoodDown' },
  },
])('an inherited premium $rule', ({ own, repair }) => {
  const purchase = {
    year: 2030,
    premium: 50_000,
    fundingAccountId: 'inherited',
    taxQualification: 'qualified',
  };
  // The start age stays that of the sample plan, because a start that is too late would drop the
  // purchase before its funding account is looked at.
  const annuity = { ownerPersonId: 'ben', purchase };
  const { plan, repairs } = openedPlan(
    storedPlan({ accounts: { annuity, inherited: inheritedIra, ...own } }),
  );
  expect(repairs).toEqual([
    {
      accountId: 'annuity',
      accountName: 'Ann annuity',
      fromAccountId: 'inherited',
      fromAccountName: 'Inherited IRA',
      ...repair,
    },
  ]);
  // A moved premium changes the funding account and leaves the rest of the purchase as it was.
  expect({ purchase: undefined, ...plan.accounts[7] }).toMatchObject(
    'toAccountId' in repair
      ? { purchase: { ...purchase, fundingAccountId: 'ben-ira' }, monthlyAmount: 500 }
      : { purchase: undefined, monthlyAmount: 0 },
  );
});
