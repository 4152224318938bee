/*
 * Runs annualOwnerRmdPlan on small households and checks what each account pays, what counts as a
 * shortfall and what moves to the next year. planFor builds the input: a row's `opening` divided
 * by the owner's divisor sets the requirement, while its `balance` limits what can be paid. Tests
 * of deferral carry state from year to year by hand, since the plan only returns operations on the
 * map of deferred distributions and leaves the caller to apply them.
 */
import { describe, expect, test } from 'vitest';
import type { TraditionalAccount } from '../../model/balanceAccounts.ts';
import { packForYear } from '../../params/packForYear.ts';
import { type RmdApplicablePlan, rmdApplicablePlanForAccount } from './applicablePlan.ts';
import {
  annualOwnerRmdPlan,
  type DeferredFirstRmd,
  type OwnerRmdInput,
  type OwnerRmdPlan,
} from './ownerRmdPlan.ts';
import { computeRmdShortfallExcise } from './rmdShortfallExcise.ts';

// In 2030 Ann is 75 (divisor 24.6). Ben is 73 (26.5), which is his first year; in 2031 he is 74
// (25.5).
const people = [
  { id: 'ann', dob: '1955-03-01' },
  { id: 'ben', dob: '1957-08-01' },
];
const annsIras: RmdApplicablePlan = { kind: 'ownedTraditionalIras', payeePersonId: 'ann' };
const bensIras: RmdApplicablePlan = { kind: 'ownedTraditionalIras', payeePersonId: 'ben' };
/**
 * Spelled out instead of computed, so the tests also pin the format of the keys under which
 * deferrals are stored between years.
 */
const BENS_KEY = '["owned-iras","ben"]';

type Row = Partial<TraditionalAccount> & { readonly opening?: number };

/**
 * Accounts are Ann's IRAs unless they say otherwise; `opening` is the balance as the year began.
 */
function planFor(rows: readonly Row[], changes: Partial<OwnerRmdInput> = {}): OwnerRmdPlan {
  // The year is read from `changes` first because the ages and the parameter pack below have to
  // belong to the same year as the plan.
  const { year = 2030 } = changes;
  const accounts = rows.map(
    (row, index): TraditionalAccount => ({
      id: `${index}`,
      name: 'Account',
      type: 'traditional',
      kind: 'ira',
      ownerPersonId: 'ann',
      annualReturnPct: null,
      balance: 0,
      annualContribution: 0,
      ...row,
    }),
  );
  // Opening balances are keyed by row index, which is also the account id unless a row sets its
  // own. `changes` comes last, so a case can replace any of these defaults.
  return annualOwnerRmdPlan({
    balances: accounts.map((account) => ({ account, balance: account.balance })),
    startOfYearBalance: new Map(rows.map(({ opening = 0 }, index) => [`${index}`, opening])),
    people,
    personById: new Map(people.map((person) => [person.id, person])),
    stateOf: (id) => ({ ageAttained: year - (id === 'ann' ? 1955 : 1957), alive: true }),
    primaryPersonId: 'ann',
    // Goes by the presence of the key, so a row with `inherited` has no owner requirement unless a
    // case overrides this.
    followsOwnerRmdsThisYear: (account) => !('inherited' in account),
    applicablePlanForAccount: (account) => rmdApplicablePlanForAccount(account, 'ann'),
    deferredFirstRmdByApplicablePlan: new Map(),
    firstYearDeferrals: [],
    pack: packForYear(year).pack,
    year,
    ...changes,
  });
}

const takes = ({ rmdTakeByAccount }: OwnerRmdPlan) => Object.fromEntries(rmdTakeByAccount);

describe('an account that cannot pay its own requirement', () => {
  // Requires 24,600 / 24.6 = 1,000 but holds 400, so 600 has to come from elsewhere.
  const short = { balance: 400, opening: 24_600 };
  // Requires 49,200 / 24.6 = 2,000 and has 48,000 to spare. If it may help, it pays 2,000 + 600 =
  // 2,600.
  const rich = { balance: 50_000, opening: 49_200 };
  const contract = { kind: 'employer', employerPlanType: '403b' } as const;

  // The last two columns are the amounts taken by account and the amounts distributed by
  // obligation. Accounts that may pay for each other share one obligation; the two employer plans
  // have one each, hence 400 and 2,000.
  test.each([
    ['of an IRA, another IRA pays', [short, rich], [400, 2_600], [3_000]],
    ['of an IRA, one without a requirement pays', [short, { balance: 900 }], [400, 600], [1_000]],
    ['of an IRA, another pays what it has', [short, { balance: 200 }], [400, 200], [600]],
    [
      'of a 403(b) contract, another pays',
      [
        { ...short, ...contract },
        { ...rich, ...contract },
      ],
      [400, 2_600],
      [3_000],
    ],
    [
      'of another employer plan, nobody pays',
      [
        { ...short, kind: 'employer' as const },
        { ...rich, kind: 'employer' as const },
      ],
      [400, 2_000],
      [400, 2_000],
    ],
    [
      "of an IRA, a spouse's IRA does not pay",
      [short, { ...rich, opening: 0, ownerPersonId: 'ben' }],
      [400],
      [400],
    ],
  ])('%s', (_, rows, taken, distributed) => {
    const plan = planFor(rows);
    const about = (amounts: readonly number[]) =>
      amounts.map((amount) => expect.closeTo(amount, 9));
    // Spreading the array gives an object with the keys 0, 1 and so on, which are the account ids.
    expect(takes(plan)).toEqual({ ...about(taken) });
    expect(plan.rmdShortfallObligations.map((due) => due.distributedByDeadline)).toEqual(
      about(distributed),
    );
  });

  // The override gives both accounts an owner's requirement, 1,000 and 2,000. The second still
  // does not cover the 600 that the first lacks, although it could.
  test('of an inherited IRA that a spouse made their own, nobody pays', () => {
    const inherited = { decedentId: 'carl', ownerDeathYear: 2024, decedentHadStartedRmds: true };
    const rows = [short, rich].map((row) => ({ ...row, inherited }));
    expect(takes(planFor(rows, { followsOwnerRmdsThisYear: () => true }))).toEqual({
      0: 400,
      1: expect.closeTo(2_000, 9),
    });
  });

  test('leaves a shortfall for the excise when the pool is empty', () => {
    const plan = planFor([short]);
    expect(plan.iraRmdRequiredByOwner.get('ann')).toBeCloseTo(1_000, 9);
    expect(plan.iraRmdUnsatisfiedByOwner.get('ann')).toBeCloseTo(600, 9);
    expect([...plan.applicablePlanByKey]).toEqual([['["owned-iras","ann"]', annsIras]]);
    // Ann is past her first year, so the missing 600 is an obligation of this year, due on
    // December 31, and is not deferred.
    expect(plan.rmdShortfallObligations).toEqual([
      {
        obligationId: expect.any(String),
        distributionCalendarYear: 2030,
        taxYear: 2030,
        taxImposedOn: '2030-12-31',
        applicablePlan: annsIras,
        requirementKind: 'ownedAnnual',
        requiredAmount: expect.closeTo(1_000, 9),
        distributedByDeadline: 400,
      },
    ]);
  });
});

test('what other accounts pay in full shows no shortfall by a rounding', () => {
  // The first account owes about 406.50 and holds at most 1.99, so the second pays the rest each
  // time. Adding up the parts can miss the required sum by a rounding; the plan reports the
  // required sum itself once `unpaid` is exactly 0.
  for (let cents = 1; cents < 200; cents += 1) {
    const { rmdShortfallObligations } = planFor([
      { balance: cents / 100, opening: 10_000.1 },
      { balance: 900_000, opening: 33_333.33 },
    ]);
    expect(rmdShortfallObligations.map((due) => computeRmdShortfallExcise(due).reason)).toEqual([
      'noShortfall',
    ]);
  }
});

describe('a first required distribution', () => {
  // In 2030 this requires 53,000 / 26.5 = 2,000, which the account could easily pay.
  const bens = { ownerPersonId: 'ben', balance: 80_000, opening: 53_000 };
  const deferral = { distributionCalendarYear: 2030, applicablePlan: bensIras };

  test('can be put off, and is then paid before that of the next year', () => {
    // The second IRA adds 26,500 / 26.5 = 1,000. Both belong to one applicable plan, so a single
    // deferral covers the 3,000.
    const first = planFor([bens, { ...bens, opening: 26_500 }], { firstYearDeferrals: [deferral] });
    expect(takes(first)).toEqual({});
    expect(first.rmdObligationByAccount.size).toBe(0);
    expect(first.rmdShortfallObligations).toEqual([]);
    // A deferred amount still counts as required and as unsatisfied in its own year, although it
    // is no shortfall.
    expect(first.iraRmdRequiredByOwner).toEqual(new Map([['ben', 3_000]]));
    expect(first.iraRmdUnsatisfiedByOwner).toEqual(new Map([['ben', 3_000]]));

    const deferred = new Map<string, DeferredFirstRmd>();
    // Each account emits a `set` with the running total, first 2,000 and then 3,000. Applied in
    // order, the last one wins.
    for (const operation of first.deferredFirstRmdOperations) {
      if (operation.kind === 'set') deferred.set(operation.applicablePlanKey, operation.value);
    }
    expect(deferred).toEqual(
      new Map([
        [
          BENS_KEY,
          {
            applicablePlan: bensIras,
            distributionCalendarYear: 2030,
            dueYear: 2031,
            requiredAmount: 3_000,
            distributedBeforeDueYear: 0,
          },
        ],
      ]),
    );

    const next = planFor([{ ...bens, opening: 51_000 }], {
      year: 2031,
      deferredFirstRmdByApplicablePlan: deferred,
    });
    // The deferred 3,000 plus 51,000 / 25.5 = 2,000 for 2031. Only the 2,000 appears as the
    // account's own obligation below.
    expect(takes(next)).toEqual({ 0: 5_000 });
    expect(next.rmdObligationByAccount).toEqual(new Map([['0', 2_000]]));
    expect(next.deferredFirstRmdOperations).toEqual([
      { kind: 'delete', applicablePlanKey: BENS_KEY },
    ]);
    // The deferred distribution is paid first and has the earlier deadline, April 1.
    expect(next.rmdShortfallObligations).toMatchObject([
      { distributionCalendarYear: 2030, taxImposedOn: '2031-04-01', distributedByDeadline: 3_000 },
      { distributionCalendarYear: 2031, taxImposedOn: '2031-12-31', distributedByDeadline: 2_000 },
    ]);
    // Both obligations have the same plan and tax year, so their ids must differ by distribution
    // year.
    expect(new Set(next.rmdShortfallObligations.map((due) => due.obligationId)).size).toBe(2);
  });

  test('that was paid in part leaves the rest for its due year, and for no other', () => {
    const deferred: DeferredFirstRmd = {
      applicablePlan: bensIras,
      distributionCalendarYear: 2030,
      dueYear: 2031,
      requiredAmount: 2_000,
      distributedBeforeDueYear: 1_200,
    };
    const deferredFirstRmdByApplicablePlan = new Map([[BENS_KEY, deferred]]);
    // An opening balance of 0 means no requirement for 2031 itself, which leaves 2,000 - 1,200 =
    // 800 from the year before.
    const next = planFor([{ ...bens, opening: 0 }], {
      year: 2031,
      deferredFirstRmdByApplicablePlan,
    });
    expect(takes(next)).toEqual({ 0: 800 });
    expect([...next.applicablePlanByKey]).toEqual([[BENS_KEY, bensIras]]);
    expect(next.rmdShortfallObligations).toMatchObject([
      { requiredAmount: 2_000, distributedByDeadline: 2_000 },
    ]);
    // planFor defaults to 2030, a year before the due year, so the deferral is neither paid nor
    // deleted.
    const early = planFor([{ ...bens, opening: 0 }], { deferredFirstRmdByApplicablePlan });
    expect(takes(early)).toEqual({});
    expect(early.deferredFirstRmdOperations).toEqual([]);
  });

  // The two amounts lie on either side of the tolerance. A smaller gap is dropped; a larger one is
  // deferred without any election, because this is Ben's first year.
  test.each([
    [0.004, 0],
    [0.006, 1],
  ])('that is short by %d dollars leaves %d for the next year', (short, operations) => {
    const plan = planFor([{ ...bens, balance: 2_000 - short }]);
    expect(plan.rmdShortfallObligations).toEqual([]);
    expect(plan.deferredFirstRmdOperations).toHaveLength(operations);
    for (const operation of plan.deferredFirstRmdOperations) {
      expect(operation).toMatchObject({
        kind: 'set',
        value: { dueYear: 2031, requiredAmount: 2_000, distributedBeforeDueYear: 2_000 - short },
      });
    }
  });
});

// Rounding makes a + (b - a) greater than b for these numbers.
test.each([
  [42.94724488092601, 694.1797530344471],
  [732.6176008266319, 1971.1367300102972],
])(
  'after a deferred %d, an account of %d pays no more than it holds',
  (requiredAmount, balance) => {
    const deferred: DeferredFirstRmd = {
      applicablePlan: annsIras,
      distributionCalendarYear: 2029,
      dueYear: 2030,
      requiredAmount,
      distributedBeforeDueYear: 0,
    };
    // The key is arbitrary: accounts are matched by the applicable plan in the value. Ann's own
    // requirement, 90,000 / 24.6 or about 3,659, exceeds both balances, so the account is emptied
    // in two steps.
    const plan = planFor([{ balance, opening: 90_000 }], {
      deferredFirstRmdByApplicablePlan: new Map([['key', deferred]]),
    });
    // Compared exactly, since even the smallest excess over the balance would be an overdraft.
    expect(takes(plan)).toEqual({ 0: balance });
    expect(plan.rmdShortfallObligations).toMatchObject([
      { distributedByDeadline: requiredAmount },
      { distributedByDeadline: expect.closeTo(balance - requiredAmount, 9) },
    ]);
  },
);

test('only a living sole beneficiary lengthens the period', () => {
  // With Ben at 64 the joint divisor is 25.3 and the requirement 1,000. The uniform divisor of
  // 24.6 gives about 1,028, so a longer period means a smaller payment.
  const row = { balance: 90_000, opening: 25_300, spouseSoleBeneficiary: true };
  const withSpouse = (alive: boolean) =>
    planFor([row], {
      stateOf: (id) =>
        id === 'ann' ? { ageAttained: 75, alive: true } : { ageAttained: 64, alive },
    }).rmdTakeByAccount.get('0');
  expect(withSpouse(true)).toBeCloseTo(25_300 / 25.3, 9);
  expect(withSpouse(false)).toBeCloseTo(25_300 / 24.6, 9);
});

test('nothing is required of the dead, or of accounts with rules of their own', () => {
  const row = { balance: 90_000, opening: 24_600 };
  const inherited = { ownerDeathYear: 2024, decedentHadStartedRmds: true };
  // No key is recorded, as the account is skipped before its requirement is computed.
  expect(planFor([{ ...row, inherited }]).applicablePlanByKey.size).toBe(0);
  const dead = () => ({ ageAttained: 75, alive: false });
  expect(planFor([row], { stateOf: dead }).rmdShortfallObligations).toEqual([]);
});

// Takes are stored by account id, so two rows with one id would share a single entry and each
// would be measured against the other's payments.
test('two balances of one account are refused', () => {
  expect(() => planFor([{ id: 'ira' }, { id: 'ira' }])).toThrow('account "ira" more than once');
});
