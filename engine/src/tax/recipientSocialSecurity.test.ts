/*
 * Checks how the household's taxable Social Security is assigned to the people who received it,
 * which warnings follow, and how many months count as paid. Cases override parts of `both`, a year
 * in which two people were paid. The total goes to a person only if a fitting stored allocation, a
 * single paid person or a zero total settles it, and only with no tier 1 in the year.
 */
import { describe, expect, test } from 'vitest';
import type { SocialSecurityIncome } from '../model/incomes.ts';
import { type BenefitsOfYear, recipientSocialSecurity } from './recipientSocialSecurity.ts';
import { coupleWithStateFacts } from './testing/coupleWithStateFacts.ts';

/**
 * Both warnings are compared word for word and in this order.
 */
const NOT_ALLOCATED =
  'Per-recipient federally included Social Security is unknown; household inclusion was not proportionally allocated.';
const STORED_UNFIT =
  'Stored recipient Social Security inclusion does not establish this candidate ledger allocation.';

const stream = (personId: string, annualAmount: number) =>
  ({ personId, streamId: `${personId}-ss`, source: 'own-retirement', annualAmount }) as const;
const both: BenefitsOfYear = {
  taxYear: 2030,
  socialSecurityStreams: [stream('ann', 30_000), stream('ben', 20_000)],
  railroadBenefits: [],
  taxableSocialSecurity: 40_000,
};
/**
 * By default it fits `both`: the gross amounts match the streams. `annGross` can be shifted to
 * probe the tolerance of that match.
 */
const stored = (ann: number, ben: number, annGross = 30_000) => [
  {
    ownerPersonId: 'ann',
    grossSocialSecurity: annGross,
    federallyIncludedSocialSecurity: ann,
    grossRailroadTier1: 0,
    federallyIncludedRailroadTier1: 0,
  },
  {
    ownerPersonId: 'ben',
    grossSocialSecurity: 20_000,
    federallyIncludedSocialSecurity: ben,
    grossRailroadTier1: 0,
    federallyIncludedRailroadTier1: 0,
  },
];
const tier1 = { ownerPersonId: 'ben', kind: 'tier1', grossAmount: 9_000 } as const;

describe("the federal return's total is divided", () => {
  // Each row gives the changes to `both`, the included amount per recipient and the warnings. A
  // gross of 30,000.004 still matches 30,000, but 30,000.01 does not. Shares of 25,000 and 14,000
  // make 39,000, not 40,000, so that record is rejected. With only Ann paid, the record of two
  // people is rejected too, yet she gets the full 40,000 and only the second warning appears.
  test.each<[string, Partial<BenefitsOfYear>, (number | undefined)[], string[]]>([
    ['not between two by guess', {}, [undefined, undefined], [NOT_ALLOCATED]],
    ['when there is nothing to divide', { taxableSocialSecurity: 0 }, [0, 0], []],
    [
      'when one person alone was paid',
      { socialSecurityStreams: [stream('ann', 30_000), stream('ben', 0)] },
      [40_000, 0],
      [],
    ],
    [
      'as the household did',
      { storedAllocation: stored(25_000, 15_000, 30_000.004) },
      [25_000, 15_000],
      [],
    ],
    [
      'not by the record of another amount',
      { storedAllocation: stored(25_000, 15_000, 30_000.01) },
      [undefined, undefined],
      [NOT_ALLOCATED, STORED_UNFIT],
    ],
    [
      'not by a record that does not add up to it',
      { storedAllocation: stored(25_000, 14_000) },
      [undefined, undefined],
      [NOT_ALLOCATED, STORED_UNFIT],
    ],
    [
      'not by the record of other people',
      { socialSecurityStreams: [stream('ann', 30_000)], storedAllocation: stored(40_000, 0) },
      [40_000],
      [STORED_UNFIT],
    ],
    [
      'not while some of it may be tier 1',
      { railroadBenefits: undefined, socialSecurityStreams: [stream('ann', 30_000)] },
      [undefined],
      [NOT_ALLOCATED],
    ],
    [
      'not beside tier 1, whatever the household says',
      { railroadBenefits: [tier1], storedAllocation: stored(25_000, 15_000) },
      [undefined, undefined],
      [NOT_ALLOCATED, STORED_UNFIT],
    ],
  ])('%s', (_, changes, included, warnings) => {
    const result = recipientSocialSecurity(coupleWithStateFacts(), { ...both, ...changes });
    expect(result.recipients.map((row) => row.federallyIncludedSocialSecurity)).toStrictEqual(
      included,
    );
    expect(result.warnings).toStrictEqual(warnings);
  });
});

// Ben's tier 1 is 9,000 + 1,000 = 10,000, without the 5,000 of tier 2. The second payment has no
// included amount, so the known 8,000 is not reported as if it were the sum. Ann's included Social
// Security is absent as well, because tier 1 paid to anyone in the household prevents the total
// from being assigned, even to a single Social Security recipient.
test('tier 1 adds up by person, and one unknown part leaves the included sum unknown', () => {
  const { recipients } = recipientSocialSecurity(coupleWithStateFacts(), {
    ...both,
    socialSecurityStreams: [stream('ann', 30_000)],
    railroadBenefits: [
      { ...tier1, federallyIncludedAmount: 8_000 },
      { ...tier1, kind: 'tier2', grossAmount: 5_000 },
      { ...tier1, grossAmount: 1_000 },
    ],
  });
  expect(recipients).toStrictEqual([
    {
      ownerPersonId: 'ann',
      grossSocialSecurity: 30_000,
      grossRailroadTier1: 0,
      federallyIncludedRailroadTier1: 0,
    },
    {
      ownerPersonId: 'ben',
      grossSocialSecurity: 0,
      grossRailroadTier1: 10_000,
      federallyIncludedSocialSecurity: 0,
    },
  ]);
});

describe('the months paid', () => {
  // The id equals the `streamId` that `stream('ann', …)` builds; without that match the benefit
  // would count as paid for 12 months.
  const ownBenefit: SocialSecurityIncome = {
    type: 'socialSecurity',
    id: 'ann-ss',
    personId: 'ann',
    piaMonthly: 2_000,
    earnings: null,
    claimAge: { years: 66, months: 4 },
  };
  const moving = { stateMoves: [{ fromYear: 2025, fromMonth: 7, state: 'CA' }] };
  const monthsOfAnn = (household: object, source: 'own-retirement' | 'survivor') =>
    recipientSocialSecurity(coupleWithStateFacts({}, { incomes: [ownBenefit], ...household }), {
      ...both,
      // Ann turns 66 at the end of this year.
      taxYear: 2025,
      socialSecurityStreams: [{ ...stream('ann', 10_000), source }],
    }).recipients[0]?.paidMonths;

  // The tax year less the birth year gives 66. The claim age is 66 years and 4 months, so 4 of the
  // 12 months fall away and 8 remain.
  test('count from the claim age in a year with a move', () => {
    expect(monthsOfAnn(moving, 'own-retirement')).toBe(8);
  });
  // A survivor benefit counts as 12 months, and 12 is left out of the result. Without a move no
  // months are counted at all, even for the same claim age.
  test("are a whole year's otherwise", () => {
    expect(monthsOfAnn(moving, 'survivor')).toBeUndefined();
    expect(monthsOfAnn({}, 'own-retirement')).toBeUndefined();
  });
});
