import type { CivilDate } from '../params/civilDates.ts';
import { publishedIncreasesSince } from './benefitAdjustments.ts';
import { effectiveBirthYear } from './claimingArithmetic.ts';
import type { DisabilityOnset } from './disability.ts';
import { aimeFromPiaMonthly, ELIGIBILITY_AGE, floorToDime } from './piaFromEarnings.ts';
import { familyMaximumBendPointsForEligibilityYearOrLatest } from './seriesLookups.ts';

/** What a current spouse is paid in a month, the own benefit included. */
export function currentSpouseMonthlyUnderFamilyMaximum(input: {
  readonly workerPiaMonthly: number;
  readonly workerDob: CivilDate;
  readonly ownPiaMonthly: number;
  readonly ownActualMonthly: number;
  /**
   * The share of the spouse's benefit that is paid: less than 1 if it starts before full retirement
   * age.
   */
  readonly spouseFactor: number;
  readonly familyMaximumMonthly?: number;
}): number {
  const { ownPiaMonthly, ownActualMonthly, spouseFactor, ...worker } = input;
  const spouseBaseMonthly = capAuxiliaryForFamilyMaximum({
    ...worker,
    auxiliaryMonthly: worker.workerPiaMonthly / 2,
  });
  return spouseDualEntitlementMonthly({
    ownPiaMonthly,
    ownActualMonthly,
    spouseBaseMonthly,
    spouseFactor,
  });
}

/** The part of an auxiliary benefit that the family maximum allows beside the worker's PIA. */
export function capAuxiliaryForFamilyMaximum(input: {
  readonly auxiliaryMonthly: number;
  readonly workerPiaMonthly: number;
  readonly workerDob: CivilDate;
  readonly familyMaximumMonthly?: number;
}): number {
  const { auxiliaryMonthly, workerPiaMonthly, workerDob } = input;
  if (auxiliaryMonthly <= 0 || workerPiaMonthly <= 0) return 0;
  const familyMaximum =
    input.familyMaximumMonthly ?? familyMaximumOfWorker(workerPiaMonthly, workerDob);
  return Math.min(auxiliaryMonthly, Math.max(0, familyMaximum - workerPiaMonthly));
}

export function familyMaximumOfWorker(piaMonthly: number, dob: CivilDate): number {
  return familyMaximumMonthlyFromPia(
    piaMonthly,
    familyMaximumEligibilityYearFromDobParts(dob.year, dob.month, dob.day),
  );
}

/**
 * 42 USC 403(a)(6): 85 % of the average earnings, but not less than the PIA nor more than 150 % of
 * it.
 */
export function disabledFamilyMaximumOfWorker(
  piaMonthly: number,
  dob: CivilDate,
  { onsetAge }: DisabilityOnset,
): number {
  const eligibilityYear = Math.min(
    dob.year + onsetAge,
    familyMaximumEligibilityYearFromDobParts(dob.year, dob.month, dob.day),
  );
  // The formula is in dollars of `eligibilityYear`, the PIA in today's.
  const growth = publishedIncreasesSince(eligibilityYear);
  const ofEarnings = 0.85 * aimeFromPiaMonthly(piaMonthly / growth, eligibilityYear) * growth;
  return floorToDime(Math.min(Math.max(ofEarnings, piaMonthly), 1.5 * piaMonthly));
}

export function familyMaximumEligibilityYearFromDobParts(
  year: number,
  month: number,
  day: number,
): number {
  return effectiveBirthYear(year, month, day) + ELIGIBILITY_AGE;
}

/** 42 USC 403(a)(1). */
export function familyMaximumMonthlyFromPia(piaMonthly: number, eligibilityYear: number): number {
  if (piaMonthly <= 0) return 0;
  const { first, second, third } =
    familyMaximumBendPointsForEligibilityYearOrLatest(eligibilityYear);
  return floorToDime(
    1.5 * Math.min(piaMonthly, first) +
      2.72 * Math.max(0, Math.min(piaMonthly, second) - first) +
      1.34 * Math.max(0, Math.min(piaMonthly, third) - second) +
      1.75 * Math.max(0, piaMonthly - third),
  );
}

/**
 * The whole benefit of a person who draws on their own record and on a spouse's. The spouse's part
 * is added to the own benefit without its delayed credits. So these credits count only if the own
 * benefit alone is larger.
 */
export function spouseDualEntitlementMonthly(input: {
  readonly ownPiaMonthly: number;
  readonly ownActualMonthly: number;
  readonly spouseBaseMonthly: number;
  readonly spouseFactor: number;
}): number {
  const ownPia = Math.max(0, input.ownPiaMonthly);
  const ownActual = Math.max(0, input.ownActualMonthly);
  const excess = Math.max(0, input.spouseBaseMonthly - ownPia);
  return Math.max(ownActual, Math.min(ownActual, ownPia) + excess * input.spouseFactor);
}
