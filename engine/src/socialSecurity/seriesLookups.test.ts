/*
 * Recomputes the published Social Security series from the growth of wages and compares every
 * figure from a given year on, so that a mistyped table entry shows up. `grownFrom` pairs each
 * figure with its wage growth, and the tests apply the rounding and the no-fall rules to that.
 * Further tests compare the series with the yearly parameter packs and check what the lookups
 * return outside a table.
 */
import { expect, test } from 'vitest';
import { PARAMETER_COMPONENTS } from '../params/components.ts';
import { packForYear } from '../params/packForYear.ts';
import {
  COLA_PCT_BY_YEAR,
  FAMILY_MAXIMUM_BEND_POINTS,
  QUARTER_OF_COVERAGE_AMOUNT_BY_YEAR,
  WAGE_BASE_BY_YEAR,
} from './publishedSeries.ts';
import {
  awiForYear,
  awiForYearOrLatest,
  bendPointsForEligibilityYearOrLatest,
  familyMaximumBendPointsForEligibilityYearOrLatest,
  quarterOfCoverageAmountForYearOrLatest,
  wageBaseForYearOrLatest,
} from './seriesLookups.ts';
import { AWI_BY_YEAR, PIA_BEND_POINTS, type YearSeries } from './wageTables.ts';

/**
 * Each year of a series from `firstYear` on, with the growth of wages from `baseYear` to two years
 * before that year.
 */
function grownFrom<Figure>(series: YearSeries<Figure>, firstYear: number, baseYear: number) {
  // Integer keys are listed in ascending order, which the running maximum in the wage base test
  // needs. A missing wage index turns the growth into NaN, so that the comparison fails instead of
  // passing unnoticed.
  return Object.entries(series)
    .map(([year, figure]) => ({ year: Number(year), figure }))
    .filter(({ year }) => year >= firstYear)
    .map(({ year, figure }) => ({
      year,
      figure,
      growth: (awiForYear(year - 2) ?? Number.NaN) / (awiForYear(baseYear) ?? Number.NaN),
    }));
}

test('bend points are those of 1979, grown with wages', () => {
  // Bend points follow the wages of two years before, so the growth for 1979 is 1977 over 1977, or
  // 1, and the expected points are 180 and 1,085 themselves.
  const piaPoints = grownFrom(PIA_BEND_POINTS, 1979, 1977);
  // Without this check, an empty or shortened table would pass, because the loop would have less
  // to compare. 1979 to 2026 are 48 years.
  expect(piaPoints.length).toBeGreaterThanOrEqual(48);
  for (const { year, figure, growth } of piaPoints) {
    const expected = { first: Math.round(180 * growth), second: Math.round(1_085 * growth) };
    expect(figure, `PIA ${year}`).toEqual(expected);
  }
  for (const { year, figure, growth } of grownFrom(FAMILY_MAXIMUM_BEND_POINTS, 1979, 1977)) {
    const [first, second, third] = [230, 332, 433].map((point) => Math.round(point * growth));
    expect(figure, `family maximum ${year}`).toEqual({ first, second, third });
  }
});

// 42 USC 413(d)(2) and 430: neither amount ever falls. The wage base does not rise in a year whose
// benefits were not increased.
test('the wage base and the price of coverage follow wages', () => {
  // The base of 1994, before the first year compared. Each later one is worked out from 60,600 and
  // not from its predecessor, so a skipped year does not distort those after it.
  let base = 60_600;
  for (const { year, figure, growth } of grownFrom(WAGE_BASE_BY_YEAR, 1995, 1992)) {
    if (![2010, 2011, 2016].includes(year)) {
      base = Math.max(base, Math.round((60_600 * growth) / 300) * 300);
    }
    expect(figure, `base ${year}`).toBe(base);
  }
  // The amount of 1978, from which 1979 may not fall. It is rounded to 10 dollars, where the wage
  // base goes by 300.
  let quarter = 250;
  for (const { year, figure, growth } of grownFrom(
    QUARTER_OF_COVERAGE_AMOUNT_BY_YEAR,
    1979,
    1976,
  )) {
    quarter = Math.max(quarter, Math.round((250 * growth) / 10) * 10);
    expect(figure, `quarter ${year}`).toBe(quarter);
  }
});

test('benefits are reckoned with the increase and the wage base that are shown', () => {
  for (const { year } of PARAMETER_COMPONENTS.ssaProgram.years) {
    const { colaPct, taxableWageBase } = packForYear(year).pack.socialSecurity;
    const where = `${year} in publishedSeries.ts, against ssaProgram in components.ts`;
    // The increase is filed under the year before the one whose pack shows it, hence `year - 1`;
    // the wage base stands under its own year.
    expect([COLA_PCT_BY_YEAR[year - 1], WAGE_BASE_BY_YEAR[year]], where).toEqual([
      colaPct,
      taxableWageBase,
    ]);
  }
});

/**
 * Relies on integer keys being listed in ascending order, so that the last value is that of the
 * latest year.
 */
const latest = <Figure>(series: YearSeries<Figure>) => Object.values(series).at(-1);

test('outside a series stands its last year, but for what the law says of earlier ones', () => {
  expect(AWI_BY_YEAR[1951]).toBe(2_799.16);
  const latestAwi = latest(AWI_BY_YEAR);
  // A year before the table gets the latest index too, not the first one.
  expect([1950, 2023, 2100].map(awiForYearOrLatest)).toEqual([latestAwi, 66_621.8, latestAwi]);
  expect([1936, 1937, 2026, 2100].map(wageBaseForYearOrLatest)).toEqual([
    0,
    3_000,
    184_500,
    latest(WAGE_BASE_BY_YEAR),
  ]);
  // 1970 gets the flat amount from before the series, and 1978 is the first year read from the
  // table.
  expect([1970, 1978, 2100].map(quarterOfCoverageAmountForYearOrLatest)).toEqual([
    50,
    250,
    latest(QUARTER_OF_COVERAGE_AMOUNT_BY_YEAR),
  ]);
  // Years before 1979 are not refused here but get the latest points, so a caller has to turn them
  // away, as the PIA formula does.
  expect(bendPointsForEligibilityYearOrLatest(1970)).toEqual(latest(PIA_BEND_POINTS));
  expect(familyMaximumBendPointsForEligibilityYearOrLatest(2100)).toEqual(
    latest(FAMILY_MAXIMUM_BEND_POINTS),
  );
});
