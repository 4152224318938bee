/*
 * Checks how a conversion is divided among owners, how required distributions are kept out of it,
 * and how after-tax money reduces what is taxed. The helpers build minimal balance rows and call
 * the allocator with "a" as the primary person. Expected slices are what an owner should convert,
 * while expected draws are what the accounts can really supply, so the two differ when balances
 * run short.
 */
import { describe, expect, test } from 'vitest';
import type { BalanceRow } from '../passState.ts';
import { allocateAggregateRothConversionByOwner } from './conversionAllocation.ts';
import { characterizeStateConversionCandidate } from './conversionCharacter.ts';
import {
  annualAggregateRothConversionPlan,
  withAnnualAggregateRothConversionReservations,
} from './conversionPlan.ts';

/**
 * The id is built from owner, type and kind, so two rows that agree in all three need an explicit
 * id in `members`, which is spread last and wins.
 */
const row = (ownerPersonId: string, type: string, balance: number, kind = 'ira', members = {}) =>
  ({
    account: { id: `${ownerPersonId}-${type}-${kind}`, type, kind, ownerPersonId, ...members },
    balance,
  }) as unknown as BalanceRow;

const convert = (desiredPlanDollars: number, ...balances: BalanceRow[]) =>
  allocateAggregateRothConversionByOwner({
    balances,
    desiredPlanDollars,
    primaryPersonId: 'a',
    isConvertible: ({ type }) => type === 'traditional',
  });
/**
 * Both spouses hold a Roth IRA here, so no share is trimmed and the cases below test the division
 * alone.
 */
const couple = (a: number, b: number) => [
  row('a', 'traditional', a),
  row('b', 'traditional', b),
  row('a', 'roth', 0),
  row('b', 'roth', 0),
];

// In the first case 1,000,001 cents split 60 to 40 give 600,000.6 and 400,000.4, and the spare
// cent goes to the larger remainder. In the second both remainders are one half, so the first
// owner gets it. A sole owner's amount is not rounded to cents, which is why 0.004 survives as a
// slice but moves no money.
test.each([
  ['by what they hold', 10_000.01, couple(60_000, 40_000), [6_000.01, 4_000], [6_000.01, 4_000]],
  ['with the odd cent for the first', 10_000.01, couple(50, 50), [5_000.01, 5_000], [50, 50]],
  ['of one, beyond the balance', 8_000, couple(5_000, 0), [8_000], [5_000]],
  ['of nothing', 8_000, couple(0, 0), [], []],
  ['without an amount', 0, couple(5, 5), [], []],
  ['of half a cent', 0.004, couple(5, 0), [0.004], []],
])('a conversion %s', (_, amount, balances, slices, draws) => {
  const allocation = convert(amount, ...balances);
  if (allocation.status === 'refused') throw new Error(allocation.reason);
  expect(allocation.slices.map(({ slicePlanDollars }) => slicePlanDollars)).toEqual(slices);
  expect(allocation.draws.map(({ amountPlanDollars }) => amountPlanDollars)).toEqual(draws);
  // With no slices the target stays the requested amount: 8,000 for a couple that holds nothing,
  // and 0 when nothing was asked for.
  const target = slices.length > 0 ? slices.reduce((sum, slice) => sum + slice, 0) : amount;
  expect(allocation.convertibleTargetPlanDollars).toBeCloseTo(target, 9);
});

test('who has no Roth IRA converts nothing, and nobody converts it for them', () => {
  const source = row('a', 'traditional', 100);
  expect(convert(10, source)).toEqual({ status: 'refused', reason: 'householdHoldsNoRothAccount' });
  const inheritedRoth = row('a', 'roth', 0, 'ira', { inherited: {} });
  expect(convert(10, source, inheritedRoth)).toEqual(convert(10, source));
  const employerRoth = row('a', 'roth', 0, 'employer');
  expect(convert(10, source, employerRoth)).toEqual({
    status: 'refused',
    reason: 'householdHoldsOnlyEmployerDesignatedRoth',
  });
  // Three equal balances make three shares of 3. The shares of "a" and "c" are trimmed rather than
  // passed on to "b", so the target falls from 9 to 3.
  const sources = [source, row('b', 'traditional', 100), row('c', 'traditional', 100)];
  expect(convert(9, ...sources, employerRoth, row('b', 'roth', 0))).toMatchObject({
    slices: [{ ownerPersonId: 'b', slicePlanDollars: 3 }],
    trims: [
      { ownerPersonId: 'a', reason: 'ownerHoldsOnlyEmployerDesignatedRoth', slicePlanDollars: 3 },
      { ownerPersonId: 'c', reason: 'ownerHoldsNoRothAccount', slicePlanDollars: 3 },
    ],
    convertibleTargetPlanDollars: 3,
  });
  // There are no balances either, so this also shows that the amount is checked before a missing
  // Roth account can lead to a refusal.
  expect(() => convert(Number.NaN)).toThrow('must be a finite Plan-dollar figure');
});

describe('required distributions that are still to be taken', () => {
  const balances = [
    row('a', 'traditional', 2_000, 'ira', { id: '1' }),
    row('a', 'traditional', 10_000, 'ira', { id: '2' }),
    row('a', 'traditional', 1, 'ira', { id: '3', inherited: {} }),
    row('a', 'roth', 0),
  ];
  // The 3,000 is reserved from the last suitable IRA. The empty Roth IRA and the inherited account
  // are passed over, so account 2 drops from 10,000 to 7,000 and account 1 stays whole.
  const plan = annualAggregateRothConversionPlan({
    balances,
    desiredPlanDollars: 20_000,
    primaryPersonId: 'a',
    isConvertible: (account) => account.type === 'traditional' && account.inherited === undefined,
    iraRmdUnsatisfiedByOwner: new Map([['a', 3_000]]),
  });

  test('are never converted', () => {
    expect(plan.allocationBalances).toEqual({ 1: 2_000, 2: 7_000, 'a-roth-ira': 0 });
    const { allocation } = plan;
    const draws = allocation.status === 'allocated' ? allocation.draws : [];
    expect(
      draws.map(({ source, amountPlanDollars }) => [source.sourceState, amountPlanDollars]),
    ).toEqual([
      [balances[0], 2_000],
      [balances[1], 7_000],
    ]);
  });

  test('can be taken out of sight, and come back to the last digit', () => {
    const state = row('a', 'traditional', 0.3);
    // Both reservations name the same row, so the balance to restore must be saved before the
    // first subtraction.
    const reservations = [
      { state, amountPlanDollars: 0.1 },
      { state, amountPlanDollars: 0.1 },
    ];
    const fail = () =>
      withAnnualAggregateRothConversionReservations(reservations, () => {
        expect(state.balance).toBeCloseTo(0.1, 12);
        throw new Error('stopped');
      });
    expect(fail).toThrow('stopped');
    expect(state.balance).toBe(0.3);
  });
});

test('after-tax money leaves with the first draws', () => {
  const draw = { accountId: 'ira', ownerPersonId: 'a', amount: 4_000, aggregatedIra: true };
  // At a nontaxable fraction of 0.2, the first 4,000 carries out 800 of the 1,000 basis. The
  // second finds 200 left, and the employer plan draw has no share in it. The opening fraction of
  // 0.5 plays no part.
  const character = characterizeStateConversionCandidate(
    [draw, { ...draw, accountId: 'second' }, { ...draw, accountId: 'plan', aggregatedIra: false }],
    new Map([['a', { basis: 1_000, nontaxableFraction: 0.5 }]]),
    () => 0.8,
  );
  const taxable = [...character.taxable.values()].map((amount) => Math.round(amount));
  expect(taxable).toEqual([3_200, 3_800, 4_000]);
  expect(character.taxableTotal).toBeCloseTo(11_000, 9);
});
