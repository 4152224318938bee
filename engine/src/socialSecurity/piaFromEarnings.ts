import { addAmount } from '../foundation/addAmount.ts';
import type { YearEarning } from '../model/incomes.ts';
import { effectiveBirthYear } from './claimingArithmetic.ts';
import {
  awiForYearOrLatest,
  bendPointsForEligibilityYearOrLatest,
  LATEST_PIA_BEND_POINT_ELIGIBILITY_YEAR,
  LATEST_PUBLISHED_AWI_YEAR,
  wageBaseForYearOrLatest,
} from './seriesLookups.ts';

export interface PiaFromEarningsInput {
  readonly dobYear: number;
  readonly dobMonth: number;
  readonly dobDay: number;
  readonly earnings: readonly Readonly<YearEarning>[];
  /** The last year that is read from `earnings`. Later years follow from `projection`. */
  readonly lastEarningsYear: number;
  readonly projection: EarningsProjection | null;
}

/** How earnings go on after the record. */
export interface EarningsProjection {
  /** The age from which nothing more is earned. */
  readonly throughAge: number;
  /** Null: the last year's earnings are repeated. */
  readonly assumedAnnualEarnings: number | null;
}

/** The primary insurance amount (PIA) of an earnings record, and how it came about. */
export interface PiaFromEarningsResult {
  /** The year in which the worker attains 62: for a birthday on January 1, the year before it. */
  readonly eligibilityYear: number;
  readonly firstBaseYear: number;
  readonly lastBaseYear: number;
  /** The wage level to which earlier earnings are raised. */
  readonly indexingYearAwi: number;
  readonly indexedYears: readonly IndexedEarningsYear[];
  /** The indexed earnings that count, one amount for each computation year. Largest first. */
  readonly yearsUsedInAime: readonly number[];
  readonly computationYearCount: number;
  readonly zeroYearsInAime: number;
  readonly projectedYearCount: number;
  /** Average indexed monthly earnings, in whole dollars. */
  readonly aime: number;
  /** Before any cost-of-living increase. */
  readonly piaMonthly: number;
  /** Whether a table ended too early and its last year stands in. */
  readonly usesStandInForFutureTables: boolean;
}

export interface IndexedEarningsYear {
  readonly year: number;
  readonly rawEarnings: number;
  readonly cappedEarnings: number;
  readonly indexedAnnual: number;
  readonly wageIndexed: boolean;
  readonly projected: boolean;
}

export interface PiaFromEarningsError {
  readonly code:
    | 'eligibility_before_1979'
    | 'last_earnings_year_out_of_range'
    | 'no_computation_years';
  readonly message: string;
}

/** Another amount for the earnings of one year, to find out what difference it would make. */
export interface ReplacedYear {
  readonly year: number;
  readonly amount: number;
}

/** The formula for workers who turned 62 in 1979 or later: 42 USC 415(a)(1) and (b). */
export function computePiaFromEarnings(
  input: PiaFromEarningsInput,
): PiaFromEarningsResult | PiaFromEarningsError {
  return computeWithReplacedYear(input, null);
}

export function isPiaFromEarningsError(
  result: PiaFromEarningsResult | PiaFromEarningsError,
): result is PiaFromEarningsError {
  return 'code' in result;
}

export function computeWithReplacedYear(
  input: PiaFromEarningsInput,
  replaced: ReplacedYear | null,
): PiaFromEarningsResult | PiaFromEarningsError {
  const effectiveYear = effectiveBirthYear(input.dobYear, input.dobMonth, input.dobDay);
  const eligibilityYear = effectiveYear + ELIGIBILITY_AGE;
  const { firstBaseYear, lastBaseYear } = computationBaseYears(effectiveYear);
  if (eligibilityYear < FIRST_FORMULA_YEAR) {
    return {
      code: 'eligibility_before_1979',
      message:
        'This tool uses the modern PIA formula (1979+). For birth dates implying eligibility before 1979, enter PIA manually in quick mode.',
    };
  }
  if (input.lastEarningsYear < firstBaseYear || input.lastEarningsYear > lastBaseYear) {
    return {
      code: 'last_earnings_year_out_of_range',
      message: `Last earnings year must be between ${firstBaseYear} and ${lastBaseYear} for this date of birth.`,
    };
  }

  const indexingYear = eligibilityYear - 2;
  const indexedYears = indexedBaseYears(input, replaced, effectiveYear, indexingYear);
  const yearsUsedInAime = indexedYears
    .map((row) => row.indexedAnnual)
    .sort((a, b) => b - a)
    .slice(0, -DROPOUT_YEARS);
  if (yearsUsedInAime.length === 0) {
    return {
      code: 'no_computation_years',
      message:
        'Not enough covered earnings years in the base period after dropout (need at least one year).',
    };
  }
  const aime = averageMonthlyWholeDollars(yearsUsedInAime);
  return {
    eligibilityYear,
    firstBaseYear,
    lastBaseYear,
    indexingYearAwi: awiForYearOrLatest(indexingYear),
    indexedYears,
    yearsUsedInAime,
    computationYearCount: yearsUsedInAime.length,
    zeroYearsInAime: yearsUsedInAime.filter((amount) => amount === 0).length,
    projectedYearCount: indexedYears.filter((row) => row.projected).length,
    aime,
    piaMonthly: piaMonthlyFromAime(aime, eligibilityYear),
    usesStandInForFutureTables:
      eligibilityYear > LATEST_PIA_BEND_POINT_ELIGIBILITY_YEAR ||
      indexingYear > LATEST_PUBLISHED_AWI_YEAR,
  };
}

/**
 * The first and the last year whose earnings may count: the worker is 22 in the first and 61 in the
 * last. No year before `FIRST_COMPUTATION_BASE_YEAR` counts.
 */
export function computationBaseYears(effectiveYear: number): {
  readonly firstBaseYear: number;
  readonly lastBaseYear: number;
} {
  return {
    firstBaseYear: Math.max(effectiveYear + 22, FIRST_COMPUTATION_BASE_YEAR),
    lastBaseYear: effectiveYear + ELIGIBILITY_AGE - 1,
  };
}

/**
 * Caps each year's earnings, and raises them to the wage level of `indexingYear`. Later earnings
 * are not raised.
 */
function indexedBaseYears(
  input: PiaFromEarningsInput,
  replaced: ReplacedYear | null,
  effectiveYear: number,
  indexingYear: number,
): IndexedEarningsYear[] {
  const { firstBaseYear, lastBaseYear } = computationBaseYears(effectiveYear);
  const rawEarningsOf = rawEarningsByYear(input, effectiveYear);
  const rows: IndexedEarningsYear[] = [];
  for (let year = firstBaseYear; year <= lastBaseYear; year += 1) {
    const { amount, projected } = rawEarningsOf(year);
    const rawEarnings = replaced?.year === year ? replaced.amount : amount;
    const cappedEarnings = Math.min(rawEarnings, wageBaseForYearOrLatest(year));
    const wageIndexed = year <= indexingYear;
    const indexedAnnual = wageIndexed
      ? toCent((cappedEarnings * awiForYearOrLatest(indexingYear)) / awiForYearOrLatest(year))
      : cappedEarnings;
    rows.push({ year, rawEarnings, cappedEarnings, indexedAnnual, wageIndexed, projected });
  }
  return rows;
}

function rawEarningsByYear(
  { earnings, lastEarningsYear, projection }: PiaFromEarningsInput,
  effectiveYear: number,
): (year: number) => { readonly amount: number; readonly projected: boolean } {
  const totals = new Map<number, number>();
  for (const { year, amount } of earnings) {
    if (!Number.isFinite(year) || !Number.isFinite(amount)) continue;
    addAmount(totals, Math.trunc(year), Math.max(0, amount));
  }
  const recorded = (year: number) => totals.get(year) ?? 0;
  const lastProjectedYear =
    projection === null ? lastEarningsYear : effectiveYear + projection.throughAge - 1;
  const projectedAmount = projection?.assumedAnnualEarnings ?? recorded(lastEarningsYear);
  return (year) => {
    if (year <= lastEarningsYear) return { amount: recorded(year), projected: false };
    const projected = year <= lastProjectedYear;
    return { amount: projected ? projectedAmount : 0, projected };
  };
}

/** Summed in cents, so that an average of whole dollars is not lost to a rounding error. */
function averageMonthlyWholeDollars(annualAmounts: readonly number[]): number {
  const cents = annualAmounts.reduce((sum, amount) => sum + Math.round(amount * 100), 0);
  return Math.floor(cents / (annualAmounts.length * 12 * 100));
}

function toCent(amount: number): number {
  return Math.round(amount * 100) / 100;
}

export function piaMonthlyFromAime(aime: number, eligibilityYear: number): number {
  const { first, second } = bendPointsForEligibilityYearOrLatest(eligibilityYear);
  const [below, between, above] = PIA_TIERS;
  return floorToDime(
    below.marginalRate * Math.min(aime, first) +
      between.marginalRate * Math.max(0, Math.min(aime, second) - first) +
      above.marginalRate * Math.max(0, aime - second),
  );
}

/** The inverse of `piaMonthlyFromAime`: the average earnings that give a PIA. */
export function aimeFromPiaMonthly(piaMonthly: number, eligibilityYear: number): number {
  const { first, second } = bendPointsForEligibilityYearOrLatest(eligibilityYear);
  const [below, between, above] = PIA_TIERS;
  const atFirst = below.marginalRate * first;
  const atSecond = atFirst + between.marginalRate * (second - first);
  return (
    Math.min(piaMonthly, atFirst) / below.marginalRate +
    Math.max(0, Math.min(piaMonthly, atSecond) - atFirst) / between.marginalRate +
    Math.max(0, piaMonthly - atSecond) / above.marginalRate
  );
}

/** Which rate the next dollar of average earnings meets. */
export interface BendTier {
  readonly label: '90%' | '32%' | '15%';
  readonly marginalRate: number;
  readonly first: number;
  readonly second: number;
}

export function bendTierForAime(aime: number, eligibilityYear: number): BendTier {
  const { first, second } = bendPointsForEligibilityYearOrLatest(eligibilityYear);
  const [below, between, above] = PIA_TIERS;
  const tier = aime < first ? below : aime < second ? between : above;
  return { ...tier, first, second };
}

/**
 * Benefits are rounded down to the dime. The small addition keeps a rounding error from costing a
 * whole dime.
 */
export function floorToDime(amount: number): number {
  return Math.floor(amount * 10 + 1e-9) / 10;
}

export const ELIGIBILITY_AGE = 62;

/** The wage index begins here. */
export const FIRST_COMPUTATION_BASE_YEAR = 1951;

const FIRST_FORMULA_YEAR = 1979;

/** 42 USC 415(b)(2)(A). */
const DROPOUT_YEARS = 5;

/** 42 USC 415(a)(1)(A). */
const PIA_TIERS = [
  { label: '90%', marginalRate: 0.9 },
  { label: '32%', marginalRate: 0.32 },
  { label: '15%', marginalRate: 0.15 },
] as const;
