import type { Person } from '#engine/model/household.ts';
import type { CivilDate } from '#engine/params/civilDates.ts';
import {
  attainedAgeZeroMonthIndex,
  dobOfRecord,
  effectiveBirthYear,
  fraForBirthYear,
  fraTotalMonths,
  type MonthIndex,
  survivorFraForBirthYear,
} from '#engine/socialSecurity/claimingArithmetic.ts';

interface PersonAges {
  readonly dob: CivilDate;
  /** The month from which the person's age in months is counted. */
  readonly zero: MonthIndex;
  /**
   * Full retirement age in months for the person's own benefit. `survivorFraMonths` is the one for
   * a survivor benefit.
   */
  readonly fraMonths: number;
  readonly survivorFraMonths: number;
}

export function personAges(person: Pick<Person, 'dob'>): PersonAges {
  const dob = dobOfRecord(person);
  const effectiveYear = effectiveBirthYear(dob.year, dob.month, dob.day);
  return {
    dob,
    zero: attainedAgeZeroMonthIndex(dob),
    fraMonths: fraTotalMonths(fraForBirthYear(effectiveYear)),
    survivorFraMonths: fraTotalMonths(survivorFraForBirthYear(effectiveYear)),
  };
}

/** The last year with a month before full retirement age: the earnings test ends with it. */
export function lastEarningsTestYear(person: Pick<Person, 'dob'>): number {
  const { zero, fraMonths } = personAges(person);
  return Math.floor((zero + fraMonths - 1) / 12);
}
