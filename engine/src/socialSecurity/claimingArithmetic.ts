import type { ClaimAge } from '../model/incomes.ts';
import type { CivilDate } from '../params/civilDates.ts';

/** A calendar month as one number: year × 12 + month − 1, so January of a year is 12 × year. */
export type MonthIndex = number;

export interface FullRetirementAge {
  readonly years: number;
  readonly extraMonths: number;
}

export const EARLIEST_CLAIM_AGE_MONTHS = 62 * 12;

/** Waiting longer earns nothing more. */
export const LATEST_CLAIM_AGE_MONTHS = 70 * 12;

/**
 * The share of the primary insurance amount (PIA) that a retirement benefit pays if it is claimed
 * at an age.
 */
export function claimFactor(
  birthYear: number,
  birthMonth: number,
  birthDay: number,
  claimAge: Readonly<ClaimAge>,
): number {
  const claimMonths = checkedClaimMonths(claimAge);
  const effectiveYear = effectiveBirthYear(birthYear, birthMonth, birthDay);
  return claimFactorAtMonths(
    claimMonths,
    fraTotalMonths(fraForBirthYear(effectiveYear)),
    delayedCreditMonthlyPct(effectiveYear),
  );
}

/** `claimFactor` for callers that hold the worker's full retirement age and delayed credit. */
export function claimFactorAtMonths(
  claimMonths: number,
  fraMonths: number,
  delayedCreditPct: number,
): number {
  return claimMonths < fraMonths
    ? earlyRetirementFactor(fraMonths - claimMonths)
    : delayedRetirementFactor(
        claimMonths - fraMonths,
        LATEST_CLAIM_AGE_MONTHS - fraMonths,
        delayedCreditPct,
      );
}

function checkedClaimMonths(claimAge: Readonly<ClaimAge>): number {
  const months = claimAgeTotalMonths(claimAge);
  if (months < EARLIEST_CLAIM_AGE_MONTHS || months > LATEST_CLAIM_AGE_MONTHS) {
    throw new RangeError('claim age must be between 62y0m and 70y0m');
  }
  return months;
}

/**
 * A person attains an age on the day before the birthday, so somebody born on January 1 counts as
 * born in the year before (20 CFR 404.2(c)(4)).
 */
export function effectiveBirthYear(year: number, month: number, day: number): number {
  return month === 1 && day === 1 ? year - 1 : year;
}

export function fraForBirthYear(effectiveYear: number): FullRetirementAge {
  return rowForBirthYear(FULL_RETIREMENT_AGES, effectiveYear).age;
}

/** The age from which a widow or widower is paid in full: 42 USC 416(l)(2). */
export function survivorFraForBirthYear(effectiveYear: number): FullRetirementAge {
  return fraForBirthYear(effectiveYear - 2);
}

/** How many percent a benefit grows for each month that its claim waits past full retirement. */
export function delayedCreditMonthlyPct(effectiveYear: number): number {
  return rowForBirthYear(DELAYED_RETIREMENT_CREDITS, effectiveYear).annualPct / 12;
}

export function earlyRetirementFactor(monthsBeforeFra: number): number {
  return 1 - earlyReduction(monthsBeforeFra, RETIREMENT_REDUCTION_PCT_OF_36_MONTHS);
}

export function delayedRetirementFactor(
  monthsAfterFra: number,
  maxMonthsAfterFra: number,
  monthlyPct = 2 / 3,
): number {
  if (monthsAfterFra <= 0) return 1;
  return 1 + (Math.min(monthsAfterFra, Math.max(0, maxMonthsAfterFra)) * monthlyPct) / 100;
}

/** The share of the spousal benefit that is paid if it is claimed at an age. */
export function spousalBenefitFactor(
  birthYear: number,
  birthMonth: number,
  birthDay: number,
  claimAge: Readonly<ClaimAge>,
): number {
  const claimMonths = checkedClaimMonths(claimAge);
  const fra = fraForBirthYear(effectiveBirthYear(birthYear, birthMonth, birthDay));
  const reduction = earlyReduction(
    fraTotalMonths(fra) - claimMonths,
    SPOUSE_REDUCTION_PCT_OF_36_MONTHS,
  );
  return Math.max(0, 1 - reduction);
}

export function spouseReductionFactorAtAgeMonths(dob: CivilDate, ageMonths: number): number {
  const { year, month, day } = dob;
  const fraMonths = fraTotalMonths(fraForBirthYear(effectiveBirthYear(year, month, day)));
  if (ageMonths >= fraMonths) return 1;
  return spousalBenefitFactor(year, month, day, claimAgeFromTotalMonths(ageMonths));
}

function earlyReduction(monthsEarly: number, pctOf36Months: number): number {
  if (monthsEarly <= 0) return 0;
  const first = (Math.min(36, monthsEarly) * pctOf36Months) / 36;
  const later = (Math.max(0, monthsEarly - 36) * LATER_REDUCTION_PCT_OF_A_YEAR) / 12;
  return (first + later) / 100;
}

/**
 * The claim age by which a benefit is calculated. Once full retirement age is reached, an earlier
 * claim age rises by each month that the earnings test withheld, up to full retirement age (20 CFR
 * 404.412).
 */
export function creditedAgeMonths(
  ageMonths: number,
  withheldMonths: number,
  monthIndex: MonthIndex,
  fraMonthIndex: MonthIndex,
  capMonths: number,
): number {
  if (ageMonths >= capMonths || monthIndex < fraMonthIndex) return ageMonths;
  return Math.min(capMonths, ageMonths + withheldMonths);
}

/** The month from which a person's age in months is counted. */
export function attainedAgeZeroMonthIndex(dob: CivilDate): MonthIndex {
  const birthMonthIndex = dob.year * 12 + dob.month - 1;
  return dob.day === 1 ? birthMonthIndex - 1 : birthMonthIndex;
}

export function attainedAgeMonthsInMonth(dob: CivilDate, year: number, month: number): number {
  return year * 12 + month - 1 - attainedAgeZeroMonthIndex(dob);
}

/** The month in which the claim age is attained: the first that is paid. */
export function claimStartMonthIndex(dob: CivilDate, claimAgeMonths: number): MonthIndex {
  return attainedAgeZeroMonthIndex(dob) + claimAgeMonths;
}

export function fraTotalMonths(fra: FullRetirementAge): number {
  return ageToTotalMonths(fra.years, fra.extraMonths);
}

export function claimAgeTotalMonths(claimAge: Readonly<ClaimAge>): number {
  return ageToTotalMonths(claimAge.years, claimAge.months);
}

/** The claim age in months, but at most 70 years, because waiting longer earns nothing more. */
export function payableClaimAgeMonths(claimAge: Readonly<ClaimAge>): number {
  return Math.min(claimAgeTotalMonths(claimAge), LATEST_CLAIM_AGE_MONTHS);
}

export function claimAgeFromTotalMonths(totalMonths: number): ClaimAge {
  return { years: Math.floor(totalMonths / 12), months: totalMonths % 12 };
}

export function ageToTotalMonths(years: number, extraMonths = 0): number {
  return years * 12 + extraMonths;
}

export function socialSecurityDobParts(person: { readonly dob: string }): {
  y: number;
  m: number;
  d: number;
} {
  const { year, month, day } = dobOfRecord(person);
  return { y: year, m: month, d: day };
}

/**
 * The date of birth of a person or former spouse of a plan, whose format the plan's schema
 * guarantees.
 */
export function dobOfRecord({ dob }: { readonly dob: string }): CivilDate {
  return {
    year: Number(dob.slice(0, 4)),
    month: Number(dob.slice(5, 7)),
    day: Number(dob.slice(8, 10)),
  };
}

/** Sorted by year of birth, ascending. */
type BirthYearTable<Row> = readonly [Row, ...Row[]];

function rowForBirthYear<Row extends { readonly bornFrom: number }>(
  table: BirthYearTable<Row>,
  effectiveYear: number,
): Row {
  return table.findLast((row) => row.bornFrom <= effectiveYear) ?? table[0];
}

/** 42 USC 416(l)(1), 20 CFR 404.409(a). */
const FULL_RETIREMENT_AGES: BirthYearTable<{
  readonly bornFrom: number;
  readonly age: FullRetirementAge;
}> = [
  { bornFrom: Number.NEGATIVE_INFINITY, age: { years: 65, extraMonths: 0 } },
  { bornFrom: 1938, age: { years: 65, extraMonths: 2 } },
  { bornFrom: 1939, age: { years: 65, extraMonths: 4 } },
  { bornFrom: 1940, age: { years: 65, extraMonths: 6 } },
  { bornFrom: 1941, age: { years: 65, extraMonths: 8 } },
  { bornFrom: 1942, age: { years: 65, extraMonths: 10 } },
  { bornFrom: 1943, age: { years: 66, extraMonths: 0 } },
  { bornFrom: 1955, age: { years: 66, extraMonths: 2 } },
  { bornFrom: 1956, age: { years: 66, extraMonths: 4 } },
  { bornFrom: 1957, age: { years: 66, extraMonths: 6 } },
  { bornFrom: 1958, age: { years: 66, extraMonths: 8 } },
  { bornFrom: 1959, age: { years: 66, extraMonths: 10 } },
  { bornFrom: 1960, age: { years: 67, extraMonths: 0 } },
];

/** 42 USC 402(w)(6), 20 CFR 404.313(b). */
const DELAYED_RETIREMENT_CREDITS: BirthYearTable<{
  readonly bornFrom: number;
  readonly annualPct: number;
}> = [
  { bornFrom: Number.NEGATIVE_INFINITY, annualPct: 1 },
  { bornFrom: 1917, annualPct: 3 },
  { bornFrom: 1925, annualPct: 3.5 },
  { bornFrom: 1927, annualPct: 4 },
  { bornFrom: 1929, annualPct: 4.5 },
  { bornFrom: 1931, annualPct: 5 },
  { bornFrom: 1933, annualPct: 5.5 },
  { bornFrom: 1935, annualPct: 6 },
  { bornFrom: 1937, annualPct: 6.5 },
  { bornFrom: 1939, annualPct: 7 },
  { bornFrom: 1941, annualPct: 7.5 },
  { bornFrom: 1943, annualPct: 8 },
];

/**
 * 42 USC 402(q)(1): 5/9 % of a retirement benefit, and 25/36 % of a spouse's, for each of the first
 * 36 months before full retirement.
 */
const RETIREMENT_REDUCTION_PCT_OF_36_MONTHS = 20;
const SPOUSE_REDUCTION_PCT_OF_36_MONTHS = 25;

/** 42 USC 402(q)(9): 5/12 % for each month beyond the first 36. */
const LATER_REDUCTION_PCT_OF_A_YEAR = 5;
