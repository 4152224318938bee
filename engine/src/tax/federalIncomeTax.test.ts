/*
 * Checks the whole federal calculation against figures worked by hand, then the properties that
 * single examples do not show. Those are that negative inputs count as none, that the tax grows in
 * step with the inflation scale, and that a surviving spouse is treated as a couple for some
 * figures and as one person for others. The last group tests the room for gains at 0 %, by exact
 * amounts and by recomputing the tax on both sides of the limit.
 */
import '../params/testing/lawKnownIn2026.ts';
import { describe, expect, test } from 'vitest';
import { bracketTax, computeFederalTax, type FederalTaxResult } from './federalIncomeTax.ts';
import type { FederalTaxInput } from './taxInput.ts';

/**
 * Every amount is zero, so a case shows only the amounts that matter to it.
 */
const single: FederalTaxInput = {
  year: 2026,
  filingStatus: 'single',
  ordinaryIncome: 0,
  capitalGains: 0,
  ssBenefits: 0,
  peopleAged65Plus: 0,
};
const couple: FederalTaxInput = { ...single, filingStatus: 'marriedFilingJointly' };

// Worked by hand from the schedules of Rev. Proc. 2025-32.
const households: readonly [string, FederalTaxInput, Partial<FederalTaxResult>][] = [
  [
    'a single wage earner',
    { ...single, ordinaryIncome: 60_000 },
    { usesStandInPack: false, agi: 60_000, taxableIncome: 43_900, totalTax: 1_240 + 3_780 },
  ],
  [
    'a retired couple whose gains and dividends bear no tax',
    {
      ...couple,
      ordinaryIncome: 40_000,
      capitalGains: 20_000,
      qualifiedDividends: 5_000,
      ssBenefits: 50_000,
      peopleAged65Plus: 2,
    },
    {
      taxableSocialSecurity: 42_500,
      agi: 107_500,
      seniorDeduction: 12_000,
      deduction: 32_200 + 2 * 1_650 + 12_000,
      preferentialIncome: 25_000,
      ordinaryTaxable: 35_000,
      ordinaryTax: 2_480 + 1_224,
      capitalGainsTax: 0,
      amtPreferenceItems: 32_200 + 2 * 1_650 + 12_000,
      alternativeMinimumTax: 0,
      totalTax: 3_704,
    },
  ],
  [
    'a high earner whose itemized deductions are limited',
    {
      ...single,
      ordinaryIncome: 900_000,
      capitalGains: 100_000,
      itemizedDeductions: {
        stateAndLocalTaxes: 60_000,
        mortgageInterest: 20_000,
        charitable: 50_000,
      },
    },
    {
      itemized: true,
      // 2/37 of 10,000 + 20,000 + (50,000 - 5,000).
      section68Limitation: (75_000 * 2) / 37,
      deduction: (75_000 * 35) / 37,
      ordinaryTax: 262_707.25,
      capitalGainsTax: 20_000,
      amtPreferenceItems: 10_000,
      amtExemption: 0,
      alternativeMinimumTax: 0,
      niit: 3_800,
      totalTax: 286_507.25,
    },
  ],
  [
    'a pensioner of 70 who sells a business',
    { ...single, ordinaryIncome: 100_000, capitalGains: 1_000_000, peopleAged65Plus: 1 },
    {
      ordinaryTaxable: 81_850,
      ordinaryTax: 12_719,
      capitalGainsTax: 176_817.5,
      tentativeMinimumTax: 26_000 + 176_817.5,
      niit: 34_200,
      totalTax: 237_017.5,
    },
  ],
  [
    'a couple that sells a business and owes the minimum tax on its standard deduction',
    { ...couple, capitalGains: 2_000_000 },
    {
      capitalGainsTax: 77_220 + 270_820,
      alternativeMinimumTaxableIncome: 2_000_000,
      tentativeMinimumTax: 77_220 + 277_260,
      alternativeMinimumTax: 6_440,
      niit: 66_500,
      totalTax: 348_040 + 6_440 + 66_500,
    },
  ],
  [
    'a loss that is deducted from ordinary income',
    { ...single, ordinaryIncome: 50_000, capitalGains: -3_000, qualifiedDividends: 1_000 },
    { agi: 48_000, preferentialIncome: 1_000, ordinaryTaxable: 30_900 },
  ],
  [
    'a loss in a year without income',
    { ...single, capitalGains: -3_000 },
    { agiBeforeFloor: -3_000, agi: 0, taxableIncome: 0, totalTax: 0 },
  ],
  [
    'foreign income that is added back, less of it for the net investment income tax',
    {
      ...single,
      ordinaryIncome: 190_000,
      taxableInterestIncome: 30_000,
      ordinaryDividends: 4_000,
      foreignExclusionAddback: 90_000,
      niitSection911A1NetAddback: 20_000,
    },
    { magi: 280_000, niitMagi: 210_000, niit: 380 },
  ],
  [
    'a high earner who pays on the whole of a small investment income',
    {
      ...single,
      ordinaryIncome: 300_000,
      qualifiedDividends: 1_000,
      taxableInterestIncome: 10_000,
      ordinaryDividends: 4_000,
    },
    { niit: 570 },
  ],
];

test.each(households)('%s', (_, input, expected) => {
  const result = computeFederalTax(input);
  // Only the figures that a case names are compared. Amounts may differ by floating-point noise,
  // while flags must match exactly.
  for (const [name, figure] of Object.entries(expected)) {
    const computed = result[name as keyof FederalTaxResult];
    if (typeof figure === 'number') expect(computed, name).toBeCloseTo(figure, 6);
    else expect(computed, name).toBe(figure);
  }
});

// `capitalGains` is not in the list because a negative amount there is a loss, which does reduce
// income.
test.each([
  'ordinaryIncome',
  'qualifiedDividends',
  'ssBenefits',
  'foreignExclusionAddback',
  'niitSection911A1NetAddback',
  'amtPreferenceItems',
  'taxableInterestIncome',
  'ordinaryDividends',
] as const)('a negative %s counts as none', (member) => {
  // The income is well above the threshold of the net investment income tax, and the investment
  // income of 20,000 is the smaller side of that tax's comparison. A negative interest or dividend
  // that slipped through would therefore change the result.
  const investor = {
    ...single,
    ordinaryIncome: 300_000,
    capitalGains: 10_000,
    taxableInterestIncome: 5_000,
    ordinaryDividends: 5_000,
  };
  expect(computeFederalTax({ ...investor, [member]: -2_000 })).toEqual(
    computeFederalTax({ ...investor, [member]: 0 }),
  );
});

test('a later year is priced on the figures of the last published one, grown and unrounded', () => {
  const inflationScale = 1.03 ** 4;
  // Income and brackets grow by the same factor, so the tax must be the 5,020 of the wage earner
  // with 60,000 times that factor. Rounding the grown brackets would break the match.
  const grown = computeFederalTax({
    ...single,
    year: 2030,
    ordinaryIncome: 60_000 * inflationScale,
    inflationScale,
  });
  expect(grown.usesStandInPack).toBe(true);
  expect(grown.totalTax).toBeCloseTo(5_020 * inflationScale, 6);
});

test('a surviving spouse with a high income pays what a couple pays', () => {
  // The income is high enough that the thresholds of one person and of a couple lead to the same
  // result: 85 % of the benefits are taxable and the senior deduction is gone either way. What
  // remains are the figures that both statuses share.
  const input = {
    ...couple,
    ordinaryIncome: 1_100_000,
    capitalGains: 80_000,
    ssBenefits: 40_000,
    peopleAged65Plus: 1,
    itemizedDeductions: { stateAndLocalTaxes: 50_000, mortgageInterest: 0, charitable: 90_000 },
  };
  expect(computeFederalTax({ ...input, filingStatus: 'qualifyingSurvivingSpouse' })).toEqual(
    computeFederalTax(input),
  );
});

// Form 1040 instructions, Social Security Benefits Worksheet, line 8; Schedule 1-A, part V.
test.each([
  [30_000, { taxableSocialSecurity: 9_600, seniorDeduction: 6_000 }],
  [83_000, { taxableSocialSecurity: 17_000, seniorDeduction: 4_500 }],
])('a surviving spouse with %d has thresholds of one person', (ordinaryIncome, expected) => {
  // With 30,000, half the benefits bring the income that counts to 40,000. That is 6,000 above the
  // upper threshold of 34,000: 85 % of 6,000 plus 4,500 makes 9,600. With 83,000 the 85 % limit of
  // 17,000 holds, so AGI is 100,000 and the senior deduction loses 6 % of 25,000.
  const input = { ...single, ordinaryIncome, ssBenefits: 20_000, peopleAged65Plus: 1 };
  const federal = computeFederalTax({ ...input, filingStatus: 'qualifyingSurvivingSpouse' });
  expect(federal).toMatchObject(expected);
});

test('bracketTax leaves an amount at the start of a bracket below it', () => {
  const brackets = [
    { lowerBound: 0, ratePct: 10 },
    { lowerBound: 1_000, ratePct: 20 },
  ];
  // 1,000 is taxed at 10 % throughout, and only the 500 above it at 20 %. A negative amount ends
  // the loop before the first bracket.
  expect([0, 1_000, 1_500, -50].map((taxable) => bracketTax(brackets, taxable))).toEqual([
    0, 100, 200, 0,
  ]);
});

describe('the room for gains at 0 %', () => {
  // The 0 % bracket ends at 49,450 and the standard deduction is 16,100. With wages of 40,000,
  // taxable income is 23,900, which leaves 25,550.
  test.each<[string, FederalTaxInput, number]>([
    ['is what the bracket has left', { ...single, ordinaryIncome: 40_000 }, 25_550],
    ['counts the unused deduction', single, 49_450 + 16_100],
    ['is none above the bracket', { ...single, ordinaryIncome: 65_550 }, 0],
    [
      'is less for the gains and dividends of the year',
      { ...single, ordinaryIncome: 40_000, capitalGains: 5_000, qualifiedDividends: 2_000 },
      18_550,
    ],
    ['counts a deducted loss', { ...single, ordinaryIncome: 40_000, capitalGains: -3_000 }, 28_550],
  ])('%s', (_, input, exact) => {
    const { zeroRateLtcgHeadroom } = computeFederalTax(input);
    expect(zeroRateLtcgHeadroom).toBeLessThanOrEqual(exact);
    // The result may fall short of the exact room by up to a cent but must not exceed it, or a
    // gain of that size would already bear tax.
    expect(zeroRateLtcgHeadroom).toBeGreaterThanOrEqual(exact - 0.01);
  });

  test('ends where the gain and the benefits that it makes taxable reach 15 %', () => {
    // Each further gain also makes more of the benefits taxable, up to 25,500. The room is about
    // 34,100, since 14,000 + 34,100 + 25,500 equals the bracket's 49,450 plus deductions of
    // 24,150. If the taxable benefits stayed at their first 2,000, it would seem to be 57,600.
    const widow = { ...single, ordinaryIncome: 14_000, ssBenefits: 30_000, peopleAged65Plus: 1 };
    const { zeroRateLtcgHeadroom } = computeFederalTax(widow);
    const taxOnGains = (capitalGains: number) =>
      computeFederalTax({ ...widow, capitalGains }).capitalGainsTax;
    expect(taxOnGains(zeroRateLtcgHeadroom)).toBe(0);
    // Two cents exceed the tolerance of one cent, so this gain is surely past the limit.
    expect(taxOnGains(zeroRateLtcgHeadroom + 0.02)).toBeGreaterThan(0);
  });
});
