/*
 * Checks the two ways in which a state's standard deduction moves with inflation: with the federal
 * amounts, or by the state's own statute. The cases start from the record of a state and year, so
 * a changed figure there can change the expected amounts. Where a case needs another rule, it
 * spreads the record into a new one instead of altering it.
 */
import { describe, expect, test } from 'vitest';
import {
  conformStateStandardDeduction,
  statutorilyIndexedStandardDeduction,
} from './standardDeduction.ts';
import { stateParamsFor } from './stateParams.ts';
import type { DeductionIndexing, StateRecord } from './stateRecord.ts';

const FEDERAL_BASIC = { single: 16_100, marriedFilingJointly: 32_200 };
/**
 * These differ from the additions in `FEDERAL_DEDUCTION`, so the results below show that the
 * passed amounts are used.
 */
const FEDERAL_ADDITION = { single: 2_000, marriedFilingJointly: 1_600 };

describe('conformStateStandardDeduction', () => {
  const conformed = (code: string, year: number, scale: number | undefined) => {
    const record = conformStateStandardDeduction(
      recordOf(code, year),
      FEDERAL_ADDITION,
      scale,
      FEDERAL_BASIC,
    );
    return [record.standardDeduction.single, record.standardDeductionAge65Addition?.single];
  };

  // With a scale of 1.25, 16,100 becomes 20,125 and 2,000 becomes 2,500. An amount that does not
  // follow keeps the record's own value, even if that is undefined.
  test.each([
    ['both amounts follow', 'ME', 2027, [20_125, 2_500]],
    [
      'both follow from the year in which the District returns to them',
      'DC',
      2030,
      [20_125, 2_500],
    ],
    ['only the addition follows', 'ME', 2026, [15_300, 2_500]],
    ['neither follows', 'VA', 2026, [8_750, undefined]],
  ])('%s', (_name, code, year, expected) => {
    expect(conformed(code, year, 1.25)).toEqual(expected);
  });

  test.each([0, -1, Number.NaN, Number.POSITIVE_INFINITY, undefined])(
    'takes a scale of %s as no growth',
    (scale) => {
      expect(conformed('ID', 2026, scale)).toEqual([16_100, 2_000]);
    },
  );

  test('answers anew when the federal amounts change', () => {
    // Both calls share one record object, because the last variant is remembered for each object.
    // Without a comparison of the figures, the second call would return 32,200 again.
    const idaho = recordOf('ID', 2026);
    const own = conformStateStandardDeduction(idaho, FEDERAL_ADDITION, 2);
    const later = conformStateStandardDeduction(idaho, FEDERAL_ADDITION, 2, {
      single: 20_000,
      marriedFilingJointly: 40_000,
    });
    expect(own.standardDeduction.single).toBe(32_200);
    expect(later.standardDeduction.single).toBe(40_000);
  });
});

describe('statutorilyIndexedStandardDeduction', () => {
  const washington = (year: number, changes: Partial<DeductionIndexing> = {}) => {
    const record = recordOf('WA', year);
    const rule = record.standardDeductionStatutoryIndexing;
    if (rule === undefined) throw new Error('Washington indexes its deduction');
    const changed = { ...record, standardDeductionStatutoryIndexing: { ...rule, ...changes } };
    return statutorilyIndexedStandardDeduction(changed, {
      year,
      packYear: 2026,
      inflationScale: 1.025 ** (year - 2026),
    }).standardDeduction.single;
  };

  // Each step grows the rounded amount of the step before: 1,025,000 becomes 1,050,625, rounded to
  // 1,051,000, and that becomes 1,077,275, rounded to 1,077,000.
  test('adds one year of inflation at each step of two years', () => {
    expect([2028, 2029, 2030, 2031, 2032, 2033].map((year) => washington(year))).toEqual([
      1_000_000, 1_025_000, 1_025_000, 1_051_000, 1_051_000, 1_077_000,
    ]);
  });

  // Rounding down turns 1,050,625 into 1,050,000. The cumulative basis takes three years of growth
  // at once instead: 1,000,000 times 1.025 ** 3 is about 1,076,891.
  test('rounds down, or counts from the published amount, where the statute says so', () => {
    expect(washington(2031, { rounding: 'down' })).toBe(1_050_000);
    expect(washington(2031, { basis: 'cumulative' })).toBe(1_077_000);
  });

  // The amount of 2028 holds through that year, though the rule starts in 2027. Then 2029 adds one
  // year of inflation on either basis: 4,000 times 1.05 is 4,200.
  test.each(['cumulative', undefined] as const)('starts from the last published (%s)', (basis) => {
    const kentucky = recordOf('KY', 2026);
    const indexedIn = (year: number) =>
      statutorilyIndexedStandardDeduction(
        {
          ...kentucky,
          standardDeduction: { single: 4_000, marriedFilingJointly: 8_000 },
          standardDeductionYear: 2028,
          standardDeductionStatutoryIndexing: {
            firstIndexedYear: 2027,
            intervalYears: 1,
            roundToNearest: 10,
            ...(basis && { basis }),
          },
        },
        { year, packYear: 2026, inflationScale: 1.05 ** (year - 2026) },
      ).standardDeduction.single;
    expect([2027, 2028, 2029].map(indexedIn)).toEqual([4_000, 4_000, 4_200]);
  });

  test('never lowers a deduction', () => {
    const deduction = (year: number, inflationScale: number) =>
      statutorilyIndexedStandardDeduction(recordOf('MI', 2026), {
        year,
        packYear: 2026,
        inflationScale,
      }).standardDeduction;
    // A scale below 1 would shrink the amounts, so the published ones stay.
    expect(deduction(2028, 0.9)).toEqual({ single: 5_900, marriedFilingJointly: 11_800 });
    expect(deduction(2028, 1.1)).toEqual({ single: 6_500, marriedFilingJointly: 13_000 });
  });
});

function recordOf(code: string, year: number): StateRecord {
  const record = stateParamsFor(code, year);
  if (record === undefined) throw new Error(`No state ${code}`);
  return record;
}
