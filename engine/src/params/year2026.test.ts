import { expect, test } from 'vitest';
import type { AgeTable } from './lawPack.ts';
import { year2026 } from './year2026.ts';

const { federalTax, medicare, rmd, annuities } = year2026;

test('a couple has twice the brackets of a single filer, but for the last', () => {
  const { single, marriedFilingJointly } = federalTax.brackets;
  expect(single.map((bracket) => bracket.ratePct)).toEqual([10, 12, 22, 24, 32, 35, 37]);
  expect(marriedFilingJointly.slice(0, -1)).toEqual(
    single.slice(0, -1).map(({ lowerBound, ratePct }) => ({ lowerBound: 2 * lowerBound, ratePct })),
  );
  expect([single.at(-1), marriedFilingJointly.at(-1)]).toEqual([
    { lowerBound: 640_600, ratePct: 37 },
    { lowerBound: 768_700, ratePct: 37 },
  ]);
});

test('each surcharge tier pays its share of the Part B cost, of which the standard premium is a quarter', () => {
  for (const { applicablePct, partBTotalMonthly } of medicare.irmaaTiers) {
    const share = (medicare.partBStandardMonthly * applicablePct) / 25;
    expect(Math.abs(partBTotalMonthly - share)).toBeLessThan(0.1);
  }
});

test.each<[string, AgeTable, number, Readonly<Record<number, number>>]>([
  [
    'Uniform Lifetime Table',
    rmd.uniformLifetimeTable,
    72,
    { 72: 27.4, 73: 26.5, 75: 24.6, 80: 20.2, 90: 12.2, 100: 6.4, 120: 2 },
  ],
  [
    'Single Life Table',
    rmd.singleLifeTable,
    0,
    {
      0: 84.6,
      50: 36.2,
      72: 17.2,
      73: 16.4,
      80: 11.2,
      90: 5.7,
      100: 2.8,
      110: 2,
      119: 1.1,
      120: 1,
    },
  ],
  [
    'table of annuity multiples',
    annuities.expectedReturnMultiples,
    50,
    { 50: 33.1, 60: 24.2, 65: 20, 70: 16, 75: 12.5, 80: 9.5, 85: 6.9, 90: 5, 95: 3.7 },
  ],
])('the %s has every age and falls by at most a year with each', (_, table, firstAge, known) => {
  expect(table).toMatchObject(known);
  const ages = Object.keys(table).map(Number);
  const lastAge = Math.max(...Object.keys(known).map(Number));
  expect(ages).toEqual(Array.from({ length: lastAge - firstAge + 1 }, (_, i) => firstAge + i));
  const years = Object.values(table);
  const steps = years.slice(1).map((value, i) => (years[i] ?? 0) - value);
  expect(Math.min(...steps)).toBeGreaterThanOrEqual(0);
  expect(Math.max(...steps)).toBeLessThan(1.05);
});
