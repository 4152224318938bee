import type { ClaimAge } from '../model/incomes.ts';
import type { CivilDate } from '../params/civilDates.ts';
import {
  ageToTotalMonths,
  attainedAgeMonthsInMonth,
  claimAgeTotalMonths,
  delayedCreditMonthlyPct,
  delayedRetirementFactor,
  effectiveBirthYear,
  fraForBirthYear,
  fraTotalMonths,
  LATEST_CLAIM_AGE_MONTHS,
} from './claimingArithmetic.ts';

/** The age at which a survivor's benefit is reduced most. */
export const SURVIVOR_EARLIEST_AGE = 60;

/**
 * 42 USC 402(q)(1): 19/40 % for each of the 60 months before a full retirement age of 65. Where
 * that age is higher, the same reduction is spread over more months.
 */
export const SURVIVOR_MAX_REDUCTION = 0.285;

/** 42 USC 402(e)(2)(D) and (f)(2)(D). */
export const WIDOW_LIMIT_PIA_FRACTION = 0.825;

export function survivorBenefitMonthly(input: {
  readonly deceasedPiaMonthly: number;
  readonly deceasedActualMonthly: number;
  /** If absent, a benefit counts as reduced when the actual one is below the PIA. */
  readonly deceasedEverReduced?: boolean;
  readonly survivorClaimAge: Readonly<ClaimAge>;
  readonly survivorFraMonths: number;
}): number {
  const { deceasedPiaMonthly: pia, deceasedActualMonthly: actual } = input;
  if (pia <= 0) return 0;
  const reduced =
    Math.max(pia, actual) *
    survivorReductionFactor(claimAgeTotalMonths(input.survivorClaimAge), input.survivorFraMonths);
  const everReduced = input.deceasedEverReduced ?? actual < pia;
  return everReduced
    ? Math.min(reduced, Math.max(actual, WIDOW_LIMIT_PIA_FRACTION * pia))
    : reduced;
}

export function survivorReductionFactor(ageMonths: number, survivorFraMonths: number): number {
  const earliest = ageToTotalMonths(SURVIVOR_EARLIEST_AGE);
  if (ageMonths >= survivorFraMonths) return 1;
  if (ageMonths <= earliest) return 1 - SURVIVOR_MAX_REDUCTION;
  const waited = (ageMonths - earliest) / (survivorFraMonths - earliest);
  return 1 - SURVIVOR_MAX_REDUCTION * (1 - waited);
}

/**
 * The factor by which delayed retirement credits raise the PIA of a worker who died before
 * claiming. A survivor is paid from the raised amount.
 */
export function neverClaimedDeceasedFactor(
  dob: CivilDate,
  deathYear: number,
  deathMonth: number,
): number {
  const effectiveYear = effectiveBirthYear(dob.year, dob.month, dob.day);
  const fraMonths = fraTotalMonths(fraForBirthYear(effectiveYear));
  const ageAtDeath = attainedAgeMonthsInMonth(dob, deathYear, deathMonth);
  return delayedRetirementFactor(
    Math.min(ageAtDeath, LATEST_CLAIM_AGE_MONTHS) - fraMonths,
    LATEST_CLAIM_AGE_MONTHS - fraMonths,
    delayedCreditMonthlyPct(effectiveYear),
  );
}

/**
 * The age at which a survivor claims: with the own benefit, but no later than at the survivor's
 * full retirement age. Waiting longer gains nothing, and the own benefit goes on growing beside it.
 */
export function survivorClaimMonths(ownClaimMonths: number, survivorFraMonths: number): number {
  return Math.min(ownClaimMonths, survivorFraMonths);
}

/**
 * The age from which a person draws on a late spouse's record: from `survivorClaimMonths`, but not
 * before the January after the death.
 */
export function widowEntitlementAgeMonths(
  survivorDob: CivilDate,
  deathYear: number,
  survivorClaimMonths: number,
): number {
  return Math.max(survivorClaimMonths, attainedAgeMonthsInMonth(survivorDob, deathYear + 1, 1));
}
