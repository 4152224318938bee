/*
 * Checks the historical table in two ways: its years form an unbroken run over the span that the
 * provenance entry names, and its averages reproduce fixed reference figures.
 */
import { expect, test } from 'vitest';
import { PARAMETER_PROVENANCE } from '../params/provenance.ts';
import { HISTORICAL_YEARS } from './historicalYears.ts';

test('the years follow each other, as many as their source is said to cover', () => {
  const first = HISTORICAL_YEARS[0]?.year ?? 0;
  const last = HISTORICAL_YEARS.at(-1)?.year;
  // Year minus index is constant only without gaps, repeats or disorder.
  expect(HISTORICAL_YEARS.map(({ year }, index) => year - index)).toEqual(
    HISTORICAL_YEARS.map(() => first),
  );
  const source = PARAMETER_PROVENANCE.find(({ id }) => id === 'market-history');
  expect(source?.figures).toContain(`from ${first} to ${last}.`);
});

test.each([
  ['stocksPct', 11.85],
  ['bondsPct', 4.82],
  ['inflationPct', 3.11],
] as const)('the mean of %s from 1928 to 2025 is the published one', (figure, mean) => {
  // Leaves later years out, so that extending the table cannot move these means.
  const years = HISTORICAL_YEARS.filter(({ year }) => year <= 2025);
  const sum = years.reduce((total, year) => total + year[figure], 0);
  expect(sum / years.length).toBeCloseTo(mean, 2);
});
