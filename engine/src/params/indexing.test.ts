/*
 * Checks how figures grow for years without loaded ones: first the factor that a component gets,
 * then its use on a pack's income-tax figures. The factors come from a flat path of 3 %, so each
 * expected value is a power of 1.03. The import without names runs for its effects alone, ahead of
 * the modules under test.
 */
import './testing/lawKnownIn2026.ts';
import { expect, test } from 'vitest';
import type { ParameterComponentKey } from './components.ts';
import { componentScale, flatInflationPath, indexFederalTaxPack, limitGrowth } from './indexing.ts';
import { packForYear } from './packForYear.ts';
import { year2026 } from './year2026.ts';

const threePercent = flatInflationPath(0.03);

// The exponent counts years from the component's latest loaded year, not from the pack's: HSA
// limits reach 2027, so 2030 gives 1.03 ** 3, while tax brackets give 1.03 ** 4. Years before the
// first loaded one keep 1.
test.each<[ParameterComponentKey, number, number]>([
  ['irsIncomeTax', 2026, 1],
  ['irsIncomeTax', 2030, 1.03 ** 4],
  ['irsIncomeTax', 2020, 1],
  ['irsHsaLimits', 2027, 1],
  ['irsHsaLimits', 2030, 1.03 ** 3],
  ['hudHecm', 2040, 1],
  ['hhsPovertyAndAca', 2040, 1],
  ['statute', 2040, 1],
])('the %s figures of %d have grown by %d', (key, year, scale) => {
  expect(componentScale(packForYear(year), key, year, threePercent)).toBe(scale);
});

test('the limits of Social Security grow from their latest published year', () => {
  expect(limitGrowth(2026, threePercent)).toBe(1);
  expect(limitGrowth(2028, threePercent)).toBe(1.03 ** 2);
});

// Spreading `law` first makes every federal tax field that is not listed, such as `saltCap`, count
// as unchanged. The products stay unrounded: 16,100 becomes about 18,120.69.
test('yearly adjusted figures grow unrounded, fixed ones stay', () => {
  const scale = 1.03 ** 4;
  const { federalTax, capitalGains, ...others } = indexFederalTaxPack(year2026, scale);
  const { federalTax: law, capitalGains: gains, ...otherLaw } = year2026;
  expect(federalTax).toEqual({
    ...law,
    brackets: {
      single: law.brackets.single.map((b) => ({ ...b, lowerBound: b.lowerBound * scale })),
      marriedFilingJointly: law.brackets.marriedFilingJointly.map((b) => ({
        ...b,
        lowerBound: b.lowerBound * scale,
      })),
    },
    standardDeduction: { single: 16_100 * scale, marriedFilingJointly: 32_200 * scale },
    age65Addition: { single: 2_050 * scale, marriedFilingJointly: 1_650 * scale },
    amt: {
      ...law.amt,
      exemption: { single: 90_100 * scale, marriedFilingJointly: 140_200 * scale },
      exemptionPhaseOutStart: { single: 500_000 * scale, marriedFilingJointly: 1_000_000 * scale },
      rate28StartsAbove: 244_500 * scale,
    },
  });
  expect(capitalGains.rate15StartsAbove.single).toBe(gains.rate15StartsAbove.single * scale);
  expect(capitalGains.rate20StartsAbove.marriedFilingJointly).toBe(613_700 * scale);
  // Covers all that lies outside the two destructured records, the pack's `year` included.
  expect(others).toEqual(otherLaw);
});

// The last result is kept in module state, by pack identity and factor, so each call here changes
// one of the two.
test('another factor or pack is never answered with the last one', () => {
  const standardDeduction = { single: 1, marriedFilingJointly: 2 };
  const other = { ...year2026, federalTax: { ...year2026.federalTax, standardDeduction } };
  const doubled = indexFederalTaxPack(year2026, 2);
  expect(indexFederalTaxPack(year2026, 2)).toBe(doubled);
  expect(indexFederalTaxPack(year2026, 3).federalTax.standardDeduction.single).toBe(48_300);
  expect(indexFederalTaxPack(other, 3).federalTax.standardDeduction.single).toBe(3);
  // Equal but not necessarily the same object: only one result is kept, and the calls with 3 have
  // replaced it.
  expect(indexFederalTaxPack(year2026, 2)).toEqual(doubled);
});

// `toBe` demands the very pack that was passed, not a copy. NaN is caught because it fails every
// comparison.
test.each([1, 0, -1, Number.NaN, Number.POSITIVE_INFINITY])(
  'a factor of %d changes nothing',
  (s) => {
    expect(indexFederalTaxPack(year2026, s)).toBe(year2026);
  },
);
