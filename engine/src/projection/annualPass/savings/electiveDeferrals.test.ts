/*
 * Checks how deferrals are divided among accounts and plans, and from which deferrals a match is
 * then calculated. Small builders make requests and groups, and `allocate` supplies the limits, so
 * a test states only what differs. The amounts follow from a base limit of 24,500 and a catch-up
 * limit of 8,000, 32,500 together. The last block feeds the result of an allocation into the match
 * base, as the two functions are meant to be chained.
 */
import { describe, expect, test } from 'vitest';
import {
  allocateOwnerEmployerElectivesAcrossPlans,
  type ElectiveDeferralGroup,
  type ElectiveDeferralRequest,
  type ElectiveDeferralYear,
  employerMatchElectiveBase,
  employerPlanKey,
  type PriorElectiveDeferrals,
} from './electiveDeferrals.ts';

/**
 * The account ids are fixed, because the expected maps are keyed by them. Prior wages of 0 keep a
 * request below the Roth threshold.
 */
const preTax = (desired: number, priorCalendarYearFicaWages = 0): ElectiveDeferralRequest => ({
  accountId: 'preTax',
  type: 'traditional',
  desired,
  priorCalendarYearFicaWages,
});
const roth = (desired: number, priorCalendarYearFicaWages = 0): ElectiveDeferralRequest => ({
  accountId: 'roth',
  type: 'roth',
  desired,
  priorCalendarYearFicaWages,
});
const known = (total: number, designatedRoth: number): PriorElectiveDeferrals => ({
  status: 'known',
  totalElectiveDeferrals: total,
  designatedRothElectiveDeferrals: designatedRoth,
});
const plan = (
  requests: readonly ElectiveDeferralRequest[],
  members: Partial<ElectiveDeferralGroup> = {},
): ElectiveDeferralGroup => ({ ownerId: 'ann', groupKey: 'x', requests, ...members });

/** Allocates under the limits of 2026 for people from 50 to 59. */
const allocate = (groups: ElectiveDeferralGroup[], year: Partial<ElectiveDeferralYear> = {}) =>
  allocateOwnerEmployerElectivesAcrossPlans({
    groups,
    compensationByOwner: new Map([
      ['ann', 200_000],
      ['ben', 200_000],
    ]),
    baseLimit: 24_500,
    catchUpLimit: 8_000,
    wageThreshold: 150_000,
    contributionYear: 2026,
    ...year,
  });

describe('one plan', () => {
  // One dollar over the threshold. The comparison is strict, so exactly 150,000 does not trigger
  // the Roth rule.
  const high = 150_001;
  // The last column is the refused catch-up. Order matters in the final row: of the 30,000
  // pre-tax, 24,500 stays and 5,500 moves to Roth. Only 2,500 of the 32,500 is then left for
  // Roth's own request of 9,000, which makes 8,000.
  test.each<
    [string, ElectiveDeferralGroup, Partial<ElectiveDeferralYear>, Record<string, number>, number]
  >([
    [
      'takes no more than both limits',
      plan([preTax(40_000), roth(5_000)]),
      {},
      { preTax: 32_500, roth: 0 },
      0,
    ],
    [
      'takes no more than the pay',
      plan([preTax(40_000)]),
      { compensationByOwner: new Map([['ann', 9_000]]) },
      { preTax: 9_000 },
      0,
    ],
    [
      'takes nothing without pay',
      plan([preTax(40_000)]),
      { compensationByOwner: new Map() },
      { preTax: 0 },
      0,
    ],
    [
      'counts what it took before',
      plan([preTax(40_000)], { prior: known(30_000, 0) }),
      {},
      { preTax: 2_500 },
      0,
    ],
    [
      'moves the catch-up of a high earner to Roth',
      plan([preTax(32_500, high), roth(0, high)]),
      {},
      { preTax: 24_500, roth: 8_000 },
      0,
    ],
    [
      'refuses it without a Roth account',
      plan([preTax(32_500, high)]),
      {},
      { preTax: 24_500 },
      8_000,
    ],
    [
      'leaves it alone at the threshold',
      plan([preTax(32_500, 150_000)]),
      {},
      { preTax: 32_500 },
      0,
    ],
    [
      'leaves it alone in 2025',
      plan([preTax(32_500, high)]),
      { contributionYear: 2025 },
      { preTax: 32_500 },
      0,
    ],
    [
      'leaves it alone where enough is Roth',
      plan([preTax(20_000, high), roth(12_500, high)]),
      {},
      { preTax: 20_000, roth: 12_500 },
      0,
    ],
    [
      'leaves it alone where enough was Roth before',
      plan([preTax(24_500, high)], { prior: known(8_000, 8_000) }),
      {},
      { preTax: 24_500 },
      0,
    ],
    [
      'serves a Roth account after what is moved to it',
      plan([preTax(30_000, high), roth(9_000, high)]),
      {},
      { preTax: 24_500, roth: 8_000 },
      0,
    ],
  ])('%s', (_, group, year, allowed, refusedCatchUp) => {
    // `expect.any(Number)` rules out null, which is reserved for plans whose earlier deferrals are
    // unknown.
    const { allocationByGroupKey, allocatedByAccountId } = allocate([group], year);
    expect(Object.fromEntries(allocatedByAccountId)).toEqual(allowed);
    expect(allocationByGroupKey.get('x')).toMatchObject({
      refusedCatchUp,
      additionalRothCatchUpStillRequired: expect.any(Number),
    });
  });
});

describe('several plans of one person', () => {
  const second = { groupKey: 'y' };
  const other = (desired: number): ElectiveDeferralRequest => ({
    ...preTax(desired),
    accountId: 'other',
  });

  // The group with key `y` is passed first, but `x` is served first and takes 20,000 of the
  // 24,500. Without the sort, `other` would get its full 10,000.
  test('share the limits in the order of their keys', () => {
    const { allocatedByAccountId, allocationByOwner } = allocate(
      [plan([other(10_000)], second), plan([preTax(20_000)])],
      { catchUpLimit: 0 },
    );
    expect(Object.fromEntries(allocatedByAccountId)).toEqual({ preTax: 20_000, other: 4_500 });
    expect(allocationByOwner.get('ann')?.allowed).toEqual(allocatedByAccountId);
  });

  // Earlier deferrals use up the base limit before the catch-up limit. After 28,000 no base is
  // left, and the catch-up is 32,500 − 28,000 = 4,500, all of which must go to Roth.
  test.each([
    [20_000, 4_500, 8_000],
    [28_000, 0, 4_500],
    [40_000, 0, 0],
  ])('after %d elsewhere, %d and a catch-up of %d are left', (before, base, catchUp) => {
    const { allocationByGroupKey, allocationByOwner } = allocate([
      plan([], { ...second, prior: known(before, 0) }),
      plan([preTax(40_000, 180_000), roth(0, 180_000)]),
    ]);
    expect(allocationByGroupKey.get('x')).toMatchObject({
      allowed: new Map([
        ['preTax', base],
        ['roth', catchUp],
      ]),
      catchUpRothAccountId: 'roth',
    });
    // The owner's total merges two plans, so it names no Roth account, even though only one plan
    // has one.
    expect(allocationByOwner.get('ann')?.catchUpRothAccountId).toBeUndefined();
  });

  test('are as unknown as one of them', () => {
    const { allocationByOwner } = allocate([
      plan([preTax(5_000)], { prior: known(1_000, 0) }),
      plan([other(5_000)], { ...second, prior: { status: 'unknown' } }),
    ]);
    expect(allocationByOwner.get('ann')).toMatchObject({
      priorContributionsStatus: 'unknown',
      additionalRothCatchUpStillRequired: null,
    });
  });
});

// Ben is passed first, yet Ann leads the result, because owners are sorted by id. The owner is
// part of the plan key, so the same employer gives two entries.
test('spouses with one employer have their own limits', () => {
  const groups = ['ben', 'ann'].map((ownerId) =>
    plan([{ ...preTax(40_000), accountId: ownerId }], {
      ownerId,
      groupKey: employerPlanKey(ownerId, 'employer'),
    }),
  );
  const { allocationByGroupKey, allocatedByAccountId } = allocate(groups);
  expect([...allocatedByAccountId]).toEqual([
    ['ann', 32_500],
    ['ben', 32_500],
  ]);
  expect(allocationByGroupKey.size).toBe(2);
});

// NaN is caught because the check demands that valid comparisons hold, and a comparison with NaN
// is false. The group has no requests, so the earlier deferrals are checked even when nothing is
// asked for.
test.each([
  known(-1, 0),
  known(1_000, 1_001),
  known(1_000, -1),
  known(Number.NaN, 0),
  known(Number.POSITIVE_INFINITY, 0),
])('%j is refused', (prior) => {
  expect(() => allocate([plan([], { prior })])).toThrow(
    'employer elective prior contributions are inconsistent (negative, nonfinite, or Roth > total)',
  );
});

describe('the deferrals that an employer matches', () => {
  const high = 180_000;
  const { allocationByGroupKey, allocatedByAccountId } = allocate([
    plan([preTax(32_500, high), roth(0, high)]),
  ]);
  const { catchUpRothAccountId, redirectedCatchUpBySource = new Map() } =
    allocationByGroupKey.get('x') ?? {};

  // The allocation moved 8,000 from `preTax` to `roth`. If only 2,000 of it is credited, a quarter
  // of the moved sum counts for `preTax`: 24,500 + 2,000 = 26,500. The same 2,000 is taken off
  // `roth`, which leaves 0, so no dollar is matched twice.
  test.each([
    ['preTax', 24_500, 8_000, 32_500],
    ['roth', 24_500, 8_000, 0],
    ['preTax', 24_500, 2_000, 26_500],
    ['roth', 24_500, 2_000, 0],
    ['preTax', 24_500, 0, 24_500],
  ])('of %s, after %d and %d were credited, are %d', (accountId, inPreTax, inRoth, base) => {
    const matched = employerMatchElectiveBase({
      accountId,
      employeeLandedByAccountId: new Map([
        ['preTax', inPreTax],
        ['roth', inRoth],
      ]),
      allocatedByAccountId,
      catchUpRothAccountId,
      redirectedCatchUpBySource,
    });
    expect(matched).toBe(base);
  });
});
