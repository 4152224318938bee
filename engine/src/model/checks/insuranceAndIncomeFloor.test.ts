/*
 * Tests the rules for insurance policies, care events and bond ladders, and the ids that policies
 * share with accounts or among themselves. The records at the top are valid as they stand, so a
 * case shows nothing but the defects it adds. Expected lists are complete and ordered: policies by
 * row, then care events.
 */
import { expect, it } from 'vitest';
import type { JsonRecord } from '../../foundation/jsonValues.ts';
import { issuesOf } from '../testing/changedPlan.ts';

/**
 * Premiums paid for life need no end age, so policies built on this raise no premium issue by
 * themselves.
 */
const premium = { name: 'Policy', annualPremium: 0, premiumMode: 'lifetime' };
const care = {
  ...premium,
  kind: 'ltc',
  owner: 'ann',
  benefitMonthly: 0,
  benefitPeriodYears: 'lifetime',
  eliminationPeriodDays: 0,
};
const life = {
  ...premium,
  kind: 'permanentLife',
  insured: 'ann',
  beneficiary: 'estate',
  deathBenefit: 0,
  cashValue: 0,
  cashValueMode: 'flatRate',
};
/**
 * Leaves `premiumEndAge` out on purpose. Spread into a policy, it causes the issue about the
 * missing age unless the case adds one, as `d` does with 70.
 */
const untilAge = { premiumMode: 'untilAge' };

it('wants policies and care events of people it knows, with all that they rest on', () => {
  // `c` gives an empty schedule where `b` gives none, and both are refused alike. `d` has no
  // issue: its end age is set and its beneficiary `ben` is in the household.
  const insurance = {
    a: { ...care, ...untilAge, owner: 'eve' },
    b: {
      ...life,
      ...untilAge,
      insured: 'eve',
      beneficiary: 'adam',
      cashValueMode: 'schedule',
    },
    c: { ...life, cashValueMode: 'schedule', cashValueSchedule: [] },
    d: { ...life, ...untilAge, premiumEndAge: 70, beneficiary: 'ben' },
  };
  const event = { personId: 'eve', startAge: 80, durationYears: 2, annualCost: 0 };
  expect(issuesOf({ insurance, careEvents: { event } })).toEqual([
    'insurance.0.owner: unknown person id "eve"',
    "insurance.0.premiumEndAge: premiumEndAge is required when premiumMode is 'untilAge'",
    'insurance.1.insured: unknown person id "eve"',
    "insurance.1.premiumEndAge: premiumEndAge is required when premiumMode is 'untilAge'",
    'insurance.1.beneficiary: unknown person id "adam"',
    "insurance.1.cashValueSchedule: cashValueSchedule is required when cashValueMode is 'schedule'",
    "insurance.2.cashValueSchedule: cashValueSchedule is required when cashValueMode is 'schedule'",
    'careEvents.0.personId: unknown person id "eve"',
  ]);
});

// A policy without an `id` of its own gets its key as id, so `{ mortgage: life }` takes the id of
// the sample's debt. A clash depends on the kinds involved: a care and a life policy may share an
// id, two of one kind may not.
it.each<[what: string, insurance: JsonRecord, issues: string[]]>([
  ['a care policy and an account', { savings: care }, []],
  ['a care and a life policy', { a: { ...care, id: 'same' }, b: { ...life, id: 'same' } }, []],
  ['a life policy and a pension, which has no balance to confuse', { pension: life }, []],
  [
    'a life policy and a debt',
    { mortgage: life },
    [
      'insurance.0.id: insurance policy id "mortgage" is also an account id; give the policy its own id',
    ],
  ],
  ...(
    [
      [care, 'LTC'],
      [life, 'permanent-life'],
    ] as const
  ).map(([policy, kind]): [string, JsonRecord, string[]] => [
    `two ${kind} policies`,
    { a: { ...policy, id: 'same' }, b: { ...policy, id: 'same' } },
    [0, 1].map(
      (index) =>
        `insurance.${index}.id: insurance policy id "same" is used by more than one ${kind} policy; give each its own id`,
    ),
  ]),
])('one id for %s', (_what, insurance, issues) => {
  expect(issuesOf({ insurance })).toEqual(issues);
});

it('wants bond ladders that are paid for from savings, before they pay', () => {
  const ladder = (id: string, endYear: number, year: number, fundingAccountId: string) => ({
    id,
    name: 'Floor',
    purpose: 'floor',
    startYear: 2030,
    endYear,
    annualRealAmount: 0,
    purchase: { year, fundingAccountId },
  });
  // `a` is the shortest ladder that passes, bought in 2029 for the single year 2030. `b` breaks
  // three rules at once: it ends in 2029, is bought in its first payout year and names no known
  // account. `c` fails on the type of its account alone.
  const ladders = [
    ladder('a', 2030, 2029, 'savings'),
    ladder('b', 2029, 2030, 'nowhere'),
    ladder('c', 2040, 2029, 'roth'),
  ];
  expect(issuesOf({ incomeFloor: { ladders } })).toEqual([
    'incomeFloor.ladders.1.endYear: a ladder must end in or after its first payout year',
    'incomeFloor.ladders.1.purchase.year: a ladder must be purchased before its first payout year',
    'incomeFloor.ladders.1.purchase.fundingAccountId: a ladder purchase must be funded from an existing account',
    'incomeFloor.ladders.2.purchase.fundingAccountId: a TIPS ladder purchase must be funded from cash, taxable, or equity-comp savings',
  ]);
});
