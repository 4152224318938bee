/*
 * Runs the PIA formula on made-up earnings records and checks the years, amounts and flags that
 * come out. Most tests spread `steady`, a record of 40 equal years, and change the inputs they are
 * about. Successful results come through `computed`, while refusals are read straight from
 * `computePiaFromEarnings`. The last tests feed the tier and rounding helpers on their own.
 */
import '../params/testing/lawKnownIn2026.ts';
import { expect, test } from 'vitest';
import {
  bendTierForAime,
  computePiaFromEarnings,
  floorToDime,
  isPiaFromEarningsError,
  type PiaFromEarningsInput,
  piaMonthlyFromAime,
} from './piaFromEarnings.ts';

/**
 * Born in mid-1964, the worker has the base years 1986 to 2025, which the 40 rows fill exactly.
 * 2025 is also the latest `lastEarningsYear` that the formula accepts here.
 */
const steady: PiaFromEarningsInput = {
  dobYear: 1964,
  dobMonth: 6,
  dobDay: 15,
  earnings: Array.from({ length: 40 }, (_, index) => ({ year: 1986 + index, amount: 50_000 })),
  lastEarningsYear: 2025,
  projection: null,
};

function computed(input: PiaFromEarningsInput) {
  const result = computePiaFromEarnings(input);
  // Narrows the union, so that a test can read result fields, and makes an unexpected refusal fail
  // with its own message.
  if (isPiaFromEarningsError(result)) throw new Error(result.message);
  return result;
}

test('the benefit of 40 years of equal earnings', () => {
  const result = computed(steady);
  // 40 base years less 5 dropped ones leave 35. The PIA is 0.9 × 1,286 + 0.32 × 6,463 + 0.15 ×
  // 1,410 = 3,437.06, cut to the dime.
  expect(result).toMatchObject({
    eligibilityYear: 2026,
    firstBaseYear: 1986,
    lastBaseYear: 2025,
    indexingYearAwi: 69_846.57,
    computationYearCount: 35,
    zeroYearsInAime: 0,
    aime: 9_159,
    piaMonthly: 3_437,
    usesStandInForFutureTables: false,
  });
  // The wage base was below 50,000 until 1989, so the first four years are capped and 1990 is not.
  expect(result.indexedYears.slice(0, 5).map((row) => row.cappedEarnings)).toEqual([
    42_000, 43_800, 45_000, 48_000, 50_000,
  ]);
  // Wages are indexed to 2024, two years before eligibility. 2025 comes later and keeps its
  // nominal amount.
  expect(result.indexedYears.at(-1)).toMatchObject({ indexedAnnual: 50_000, wageIndexed: false });
});

test('a birth on January 1 moves every year of the formula', () => {
  // This worker counts as born in 1963, so the base years end in 2024. With `lastEarningsYear`
  // left at 2025 the input would be refused.
  const result = computed({ ...steady, dobMonth: 1, dobDay: 1, lastEarningsYear: 2024 });
  expect(result).toMatchObject({ eligibilityYear: 2025, firstBaseYear: 1985, lastBaseYear: 2024 });
});

test('years past the tables take the last published figures, and say so', () => {
  const result = computed({ ...steady, dobYear: 1965 });
  expect(result).toMatchObject({ usesStandInForFutureTables: true, indexingYearAwi: 69_846.57 });
  // Earnings are now indexed to 2025, which has no index yet. The 2024 figure stands both above
  // and below the fraction, so 50,000 stays as it is.
  expect(result.indexedYears.find(({ year }) => year === 2025)?.indexedAnnual).toBe(50_000);
});

test('rows of one year add up, and what is no amount counts as nothing', () => {
  const result = computed({
    ...steady,
    earnings: [
      { year: 2010, amount: 10_000 },
      { year: 2010, amount: -500 },
      { year: 2010, amount: 2_000 },
      { year: 2011, amount: Number.NaN },
    ],
  });
  // The negative row counts as 0 instead of lowering the sum, and the NaN row is skipped, which
  // leaves 2011 at 0.
  expect(result.indexedYears.filter(({ rawEarnings }) => rawEarnings !== 0)).toMatchObject([
    { year: 2010, rawEarnings: 12_000 },
  ]);
});

test.each([
  [null, 50_000],
  [30_000, 30_000],
])('a projection with %s a year goes on after the record', (assumedAnnualEarnings, amount) => {
  // `steady` still has rows for 2021 to 2025, but they lie after `lastEarningsYear` and are not
  // read. The last projected year is 1964 + 60 - 1 = 2023.
  const { indexedYears, projectedYearCount } = computed({
    ...steady,
    lastEarningsYear: 2020,
    projection: { throughAge: 60, assumedAnnualEarnings },
  });
  // Nothing more is earned from the year in which the worker turns 60.
  expect(projectedYearCount).toBe(3);
  expect(indexedYears.slice(-6).map((row) => row.rawEarnings)).toEqual([
    50_000,
    amount,
    amount,
    amount,
    0,
    0,
  ]);
});

test('what the formula does not cover is refused', () => {
  expect(computePiaFromEarnings({ ...steady, dobYear: 1916 })).toMatchObject({
    code: 'eligibility_before_1979',
  });
  // For the oldest worker whom the formula covers, the 28 years from 1951 to 1978 may count.
  expect(computed({ ...steady, dobYear: 1917, lastEarningsYear: 1978 })).toMatchObject({
    eligibilityYear: 1979,
    computationYearCount: 23,
  });
  // 2026 is one year past the base period, the year of eligibility itself.
  expect(computePiaFromEarnings({ ...steady, lastEarningsYear: 2026 })).toEqual({
    code: 'last_earnings_year_out_of_range',
    message: 'Last earnings year must be between 1986 and 2025 for this date of birth.',
  });
});

test.each([
  [1_285, '90%', 1_156.5],
  [1_286, '32%', 1_157.4],
  [5_000, '32%', 2_345.8],
  [7_749, '15%', 3_225.5],
] as const)('average earnings of %d a month in 2026', (aime, label, pia) => {
  expect(piaMonthlyFromAime(aime, 2026)).toBe(pia);
  // The label is the rate of the next dollar, so an average exactly on a bend point, such as
  // 1,286, already belongs to the next tier.
  expect(bendTierForAime(aime, 2026).label).toBe(label);
});

test('a whole dime survives its binary form', () => {
  expect(floorToDime(1.1 + 2.2)).toBe(3.3);
  // 0.7 * 3 is slightly less than 2.1 in binary, and a plain floor would give 2.
  expect(floorToDime(0.7 * 3)).toBe(2.1);
  expect(floorToDime(2.0999)).toBe(2);
});
