import type { ClaimAge } from '../model/incomes.ts';
import {
  claimStartMonthIndex,
  dobOfRecord,
  EARLIEST_CLAIM_AGE_MONTHS,
  LATEST_CLAIM_AGE_MONTHS,
  payableClaimAgeMonths,
} from './claimingArithmetic.ts';

interface Claimant {
  readonly dob: string;
}

/**
 * The claim ages, in whole years, whose first payment is not before the plan starts. Youngest
 * first.
 */
export function gridClaimAges(person: Claimant, startYear: number): number[] {
  return WHOLE_CLAIM_AGES.filter(
    (years) => !isClaimAlreadyMade(person, { years, months: 0 }, startYear),
  );
}

/**
 * The ages that a ranking by benefits alone compares, youngest first, so that the earlier of two
 * equal claims stays first.
 */
export function benefitsOnlyClaimAges(person: Claimant, startYear: number): number[] {
  return gridClaimAges(person, startYear);
}

export function earliestOpenClaimAge(person: Claimant, startYear: number): number | null {
  return gridClaimAges(person, startYear)[0] ?? null;
}

/** Whether a claim is paid before the plan starts, so that it cannot be moved any more. */
export function isClaimAlreadyMade(
  person: Claimant,
  claimAge: Readonly<ClaimAge>,
  startYear: number,
): boolean {
  return claimYearOf(person, claimAge) < startYear;
}

/** The calendar year of the first month that a claim pays. */
export function claimYearOf(person: Claimant, claimAge: Readonly<ClaimAge>): number {
  const start = claimStartMonthIndex(dobOfRecord(person), payableClaimAgeMonths(claimAge));
  return Math.floor(start / 12);
}

/** `67`, or `66y 6m`. */
export function fmtClaimAge({ years, months }: Readonly<ClaimAge>): string {
  return months === 0 ? `${years}` : `${years}y ${months}m`;
}

const WHOLE_CLAIM_AGES = Array.from(
  { length: (LATEST_CLAIM_AGE_MONTHS - EARLIEST_CLAIM_AGE_MONTHS) / 12 + 1 },
  (_, index) => EARLIEST_CLAIM_AGE_MONTHS / 12 + index,
);
