import type { SocialSecurityIncome } from '../model/incomes.ts';
import type { CivilDate } from '../params/civilDates.ts';
import {
  attainedAgeZeroMonthIndex,
  dobOfRecord,
  effectiveBirthYear,
  fraForBirthYear,
  fraTotalMonths,
  type MonthIndex,
} from './claimingArithmetic.ts';

export type DisabilityOnset = Readonly<NonNullable<SocialSecurityIncome['disability']>>;

/** When a disability benefit (SSDI) is paid, and when it turns into the retirement benefit. */
export interface SsdiSchedule {
  readonly firstPayableMonthIndex: MonthIndex;
  readonly fraMonthIndex: MonthIndex;
}

/** How many months of a year are paid as a disability benefit and as a retirement benefit. */
export interface SsdiMonths {
  readonly disability: number;
  readonly retirement: number;
}

/** 42 USC 423(c)(2): full months of disability before the first that is paid. */
export const SSDI_WAITING_PERIOD_MONTHS = 5;

/**
 * Null if no month before full retirement age would be paid: there is no disability benefit then.
 */
export function ssdiSchedule(dob: CivilDate, onset: DisabilityOnset): SsdiSchedule | null {
  const fra = fraForBirthYear(effectiveBirthYear(dob.year, dob.month, dob.day));
  const fraMonthIndex = attainedAgeZeroMonthIndex(dob) + fraTotalMonths(fra);
  const firstPayableMonthIndex = ssdiFirstPayableMonthIndex(dob.year, onset);
  return firstPayableMonthIndex < fraMonthIndex ? { firstPayableMonthIndex, fraMonthIndex } : null;
}

/** `birthYear` is the calendar year of birth, not the `effectiveBirthYear`. */
export function ssdiFirstPayableMonthIndex(birthYear: number, onset: DisabilityOnset): MonthIndex {
  const januaryOfOnset = (birthYear + onset.onsetAge) * 12;
  // An onset month stands for a day after its 1st, so that month is not a full one.
  const firstFullMonth =
    onset.onsetMonth === undefined ? januaryOfOnset : januaryOfOnset + onset.onsetMonth;
  return firstFullMonth + SSDI_WAITING_PERIOD_MONTHS;
}

export function ssdiMonthsInYear(schedule: SsdiSchedule, year: number): SsdiMonths {
  const { firstPayableMonthIndex, fraMonthIndex } = schedule;
  const start = year * 12;
  const end = start + 12;
  return {
    disability: Math.max(0, Math.min(fraMonthIndex, end) - Math.max(firstPayableMonthIndex, start)),
    retirement: Math.max(0, end - Math.max(fraMonthIndex, start)),
  };
}

/** The whole PIA, without a reduction for age and without delayed credits later on. */
export function ssdiMonthlyBenefit(piaMonthly: number): number {
  return Math.max(0, piaMonthly);
}

/** Whether the year's work was substantial gainful activity (SGA). */
export function ssdiSuspendedBySga(annualWages: number, annualSgaLimit: number): boolean {
  return annualWages > annualSgaLimit;
}

/**
 * Whether a year has months that are paid as a disability benefit, and none that are paid as a
 * retirement benefit.
 */
export function inSsdiWindow({ disability, retirement }: SsdiMonths): boolean {
  return disability > 0 && retirement === 0;
}

/** Whether a person's benefit starts with the disability, whatever claim age the plan names. */
export function disabilityReplacesClaimAge(
  stream: { readonly disability?: DisabilityOnset },
  person: { readonly dob: string },
): boolean {
  return (
    stream.disability !== undefined && ssdiSchedule(dobOfRecord(person), stream.disability) !== null
  );
}
