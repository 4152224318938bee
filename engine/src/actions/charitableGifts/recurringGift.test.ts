/*
 * Checks how a household's yearly gift is split between required distributions and further IRA
 * withdrawals, how an owner's part is taxed, and how deducted contributions lower the excluded
 * amount. Each of the three steps gets hand-made input, so the result of one does not feed the
 * next. The first two groups build on shared defaults for an owner `a`, and changing a default
 * shifts the expected numbers of many cases at once.
 */
import { describe, expect, test } from 'vitest';
import type { UsdCents } from '../../model/fieldKinds.ts';
import { applyIrc408d8AContributionOffset } from './contributionOffset.ts';
import { annualLegacyQcdGiftPlan, type RecurringGiftYear } from './recurringGift.ts';
import {
  annualLegacyQcdOwnerCharacterPlan,
  type GiftCharacterYear,
} from './recurringGiftCharacter.ts';

const person = (personId: string, ageAttained = 75, alive = true, birthMonth = 1) => ({
  personId,
  alive,
  ageAttained,
  birthMonth,
});
const ira = (ownerId: string, balance: number, index = 0, isAggregatedIra = true) => ({
  balanceIndex: index,
  accountId: `${ownerId}-${index}`,
  ownerId,
  isAggregatedIra,
  balance,
});
/**
 * The base gift is 4,000 × 1.25 = 5,000, below the donor limit and covered by the balance.
 */
const year: RecurringGiftYear = {
  qcdAnnual: 4_000,
  hasNamedQcdRequest: false,
  people: [person('a')],
  perDonorLimit: 10_000,
  inflFactor: 1.25,
  ownedIraRmdTotal: 0,
  ownedIraRmdGrossByOwner: new Map(),
  balances: [ira('a', 50_000)],
};

// The last two columns are the amount out of required distributions and the separate withdrawals.
// In the cents case, 12.349 is emptied to 12.34 and 0.004 moves no cent. In the spouse case, `a`
// first gets 5,000 × 6,000 / 10,000 = 3,000, and then the 2,000 that `b` may not give.
test.each<[string, Partial<RecurringGiftYear>, number, number[]]>([
  ['out of the IRA', {}, 0, [5_000]],
  [
    'out of a required distribution first',
    { ownedIraRmdTotal: 3_000, ownedIraRmdGrossByOwner: new Map([['a', 3_000]]) },
    3_000,
    [2_000],
  ],
  ['up to the limit', { perDonorLimit: 1_000 }, 0, [1_000]],
  ['of somebody who is 70½ in June', { people: [person('a', 70, true, 6)] }, 0, [5_000]],
  ['of somebody who is 70½ next year', { people: [person('a', 70, true, 7)] }, 0, []],
  ['of somebody who has died', { people: [person('a', 75, false)] }, 0, []],
  ['beside one that is named', { hasNamedQcdRequest: true }, 0, []],
  [
    'to the last whole cent',
    { balances: [ira('a', 12.349), ira('a', 0.004, 1), ira('a', 99, 2, false)] },
    0,
    [12.34],
  ],
  [
    'of the one spouse who lives, out of their own distribution',
    {
      people: [person('a'), person('b', 80, false)],
      ownedIraRmdTotal: 10_000,
      ownedIraRmdGrossByOwner: new Map([
        ['b', 4_000],
        ['a', 6_000],
      ]),
      ownerOrder: ['a', 'b'],
    },
    5_000,
    [],
  ],
])('a gift %s', (_, changes, fromRmd, drawn) => {
  const gift = annualLegacyQcdGiftPlan({ ...year, ...changes });
  expect(gift.qcdFromRmd).toBe(fromRmd);
  expect(gift.debitIntents.map(({ amount }) => amount)).toEqual(drawn);
  const total = drawn.reduce((sum, amount) => sum + amount, fromRmd);
  expect(gift.qcd).toBe(total);
  expect(gift.qcdGrossByOwner).toEqual(total > 0 ? new Map([['a', total]]) : new Map());
  expect(gift.offsetHistoryUnprovableDonorIds).toEqual(total > 0 ? ['a'] : []);
});

describe('how the law sees a gift', () => {
  // `a` holds 100 before distributions, so 100 less `basis` is pre-tax money. Without a gift, a
  // row appears only if `basis` is above 0.
  const characterOf = (
    gift: number,
    fromRmd: number,
    basis: number,
    changes: Partial<GiftCharacterYear> = {},
  ) =>
    annualLegacyQcdOwnerCharacterPlan({
      qcdGrossByOwner: new Map(gift > 0 ? [['a', gift]] : []),
      qcdFromRmdByOwner: new Map([['a', fromRmd]]),
      iraBasisByOwner: new Map([['a', basis]]),
      preDistributionAggregateIraBalance: new Map([['a', 100]]),
      qcdSection219ByDonor: new Map(),
      qcdOffsetConsumedByDonor: new Map(),
      preProjectionQcdOffsetUnprovable: new Set(),
      ...changes,
    }).rows[0];
  const writesOf = (row: ReturnType<typeof characterOf>) =>
    Object.fromEntries(row?.cashFlowWrites.map(({ target, value }) => [target, value]) ?? []);

  test('after-tax money is given last, and stays for the rest of the year', () => {
    // All 10 fit into the 80 of pre-tax money, so the basis of 20 remains in IRAs of 90.
    const row = characterOf(10, 0, 20);
    expect(row).toMatchObject({
      nonQualifiedBeyondRmd: 0,
      iraProRataWrite: { basis: 20, nontaxableFraction: 20 / 90 },
    });
    // Only 80 of the 90 are pre-tax. The other 10 are assigned to the required distribution first
    // and fill it, so the 80 beyond it are excluded whole.
    const large = characterOf(90, 10, 20);
    expect(large).toMatchObject({ qualifiedFromRmd: 0, nonQualifiedBeyondRmd: 0 });
    expect(writesOf(large)).toEqual({
      exclusionFromRmd: 0,
      exclusionBeyondRmd: 80,
      ordinaryBeyondRmd: 0,
    });
  });

  test('deducted contributions lower what is excluded, each of them once', () => {
    const deducted = { qcdSection219ByDonor: new Map([['a', 30]]) };
    // Of the 100, 30 are denied and 70 excluded. The exclusion goes to the 80 from the required
    // distribution first, which leaves 10 taxed there and 20 beyond it.
    const row = characterOf(100, 80, 0, deducted);
    expect(row).toMatchObject({
      qcdOffsetConsumedWrite: 3_000,
      incomeOffsetDelta: 70,
      nonQualifiedOrdinaryIncomeDelta: 20,
    });
    expect(writesOf(row)).toEqual({
      exclusionFromRmd: 70,
      ordinaryFromRmd: 10,
      exclusionBeyondRmd: 0,
      ordinaryBeyondRmd: 20,
    });
    // This is one cent more than the 30.00 deducted, so nothing is excluded and no new value is
    // written.
    const qcdOffsetConsumedByDonor = new Map([['a', 3_001 as UsdCents]]);
    expect(characterOf(100, 0, 0, { ...deducted, qcdOffsetConsumedByDonor })).toMatchObject({
      contradictoryOffsetLedger: true,
      nonQualifiedOrdinaryIncomeDelta: 100,
      qcdOffsetConsumedWrite: null,
    });
    const preProjectionQcdOffsetUnprovable = new Set(['a']);
    expect(characterOf(100, 0, 0, { ...deducted, preProjectionQcdOffsetUnprovable })).toMatchObject(
      {
        contradictoryOffsetLedger: false,
        nonQualifiedOrdinaryIncomeDelta: 100,
      },
    );
  });

  test('an owner who gives nothing has after-tax money all the same', () => {
    expect(characterOf(0, 0, 25)).toMatchObject({
      iraProRataWrite: { basis: 25, nontaxableFraction: 0.25 },
      cashFlowWrites: [],
      qcdOffsetConsumedWrite: null,
    });
  });
});

// In the first row, 300 − 100 = 200 are still to be applied, which leaves 300 of 500. In the
// second, more was taken than deducted, so nothing is applied and 400 stays.
test.each([
  [500, 300, 100, 300, 200, 300],
  [500, 300, 400, 500, 0, 400],
  [-1, -1, -1, 0, 0, 0],
])(
  'of %d, with %d deducted and %d taken, %d are excluded',
  (candidateExclusion, deductibleSection219Total, reductionsAlreadyTaken, excludableAmount, offsetApplied, reductionsAfter) => {
    expect(
      applyIrc408d8AContributionOffset({
        candidateExclusion,
        deductibleSection219Total,
        reductionsAlreadyTaken,
      }),
    ).toEqual({ excludableAmount, offsetApplied, reductionsAfter });
  },
);
