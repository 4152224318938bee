import {
  FAMILY_MAXIMUM_BEND_POINTS,
  type FamilyMaximumBendPoints,
  QUARTER_OF_COVERAGE_AMOUNT_BY_YEAR,
  WAGE_BASE_BY_YEAR,
} from './publishedSeries.ts';
import { AWI_BY_YEAR, PIA_BEND_POINTS, type PiaBendPoints, type YearSeries } from './wageTables.ts';

/** Undefined for a year without a published index. */
export function awiForYear(year: number): number | undefined {
  return AWI_BY_YEAR[year];
}

/**
 * The wage index of a year. After the last published year it stays flat: no growth of wages is
 * guessed.
 */
export function awiForYearOrLatest(year: number): number {
  return yearOrLatest(AWI_BY_YEAR, year, LATEST_PUBLISHED_AWI_YEAR);
}

export function wageBaseForYearOrLatest(year: number): number {
  if (year < FIRST_WAGE_BASE_YEAR) return 0;
  return yearOrLatest(WAGE_BASE_BY_YEAR, year, LATEST_PUBLISHED_WAGE_BASE_YEAR);
}

export function quarterOfCoverageAmountForYearOrLatest(year: number): number {
  if (year < FIRST_QUARTER_OF_COVERAGE_YEAR) return QUARTERLY_WAGES_FOR_COVERAGE_BEFORE;
  return yearOrLatest(
    QUARTER_OF_COVERAGE_AMOUNT_BY_YEAR,
    year,
    LATEST_PUBLISHED_QUARTER_OF_COVERAGE_YEAR,
  );
}

export function bendPointsForEligibilityYearOrLatest(year: number): PiaBendPoints {
  return yearOrLatest(PIA_BEND_POINTS, year, LATEST_PIA_BEND_POINT_ELIGIBILITY_YEAR);
}

export function familyMaximumBendPointsForEligibilityYearOrLatest(
  year: number,
): FamilyMaximumBendPoints {
  return yearOrLatest(
    FAMILY_MAXIMUM_BEND_POINTS,
    year,
    LATEST_FAMILY_MAXIMUM_BEND_POINT_ELIGIBILITY_YEAR,
  );
}

function yearOrLatest<Figure>(
  series: YearSeries<Figure>,
  year: number,
  latestYear: number,
): Figure {
  const figure = series[year] ?? series[latestYear];
  if (figure === undefined) throw new RangeError(`a published series has no year ${latestYear}`);
  return figure;
}

/** The last year of a series; minus infinity for an empty one. */
export function maxTableYear(series: YearSeries<unknown>): number {
  return Math.max(...Object.keys(series).map(Number).filter(Number.isFinite));
}

/** There were no covered earnings before. */
export const FIRST_WAGE_BASE_YEAR = 1937;

const FIRST_QUARTER_OF_COVERAGE_YEAR = 1978;

/**
 * Before 1978, wages of 50 dollars in a calendar quarter earned coverage for that quarter (20 CFR
 * 404.141).
 */
const QUARTERLY_WAGES_FOR_COVERAGE_BEFORE = 50;

export const LATEST_PUBLISHED_AWI_YEAR = maxTableYear(AWI_BY_YEAR);
export const LATEST_PUBLISHED_WAGE_BASE_YEAR = maxTableYear(WAGE_BASE_BY_YEAR);
const LATEST_PUBLISHED_QUARTER_OF_COVERAGE_YEAR = maxTableYear(QUARTER_OF_COVERAGE_AMOUNT_BY_YEAR);
export const LATEST_PIA_BEND_POINT_ELIGIBILITY_YEAR = maxTableYear(PIA_BEND_POINTS);
export const LATEST_FAMILY_MAXIMUM_BEND_POINT_ELIGIBILITY_YEAR = maxTableYear(
  FAMILY_MAXIMUM_BEND_POINTS,
);
