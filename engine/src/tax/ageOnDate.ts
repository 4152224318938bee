import { type CivilDate, parseCivilIsoDate } from '../params/civilDates.ts';

/**
 * A person's age in years, counted in whole months: exactly 65 on the 65th birthday and a twelfth
 * less the day before. Undefined before the birth, and for a date that no calendar has.
 */
export function ageOnDate(dob: string, date: string): number | undefined {
  const day = parseCivilIsoDate(date);
  return day === null ? undefined : ageOnDay(dob, day);
}

export function ageAtYearStart(dob: string, year: number): number | undefined {
  return ageOnDay(dob, { year, month: 1, day: 1 });
}

export function ageAtYearEnd(dob: string, year: number): number | undefined {
  return ageOnDay(dob, { year, month: 12, day: 31 });
}

function ageOnDay(dob: string, day: CivilDate): number | undefined {
  const birth = dateOfBirth(dob);
  if (birth === null) return undefined;
  const monthsBegun = (day.year - birth.year) * 12 + day.month - birth.month;
  const months = day.day < birth.day ? monthsBegun - 1 : monthsBegun;
  return months < 0 ? undefined : months / 12;
}

/**
 * Keeps the parsed dates of birth, because the ages of a few people are calculated again and again,
 * in each year and for each distribution.
 */
const datesOfBirth = new Map<string, CivilDate | null>();

function dateOfBirth(dob: string): CivilDate | null {
  let birth = datesOfBirth.get(dob);
  if (birth === undefined) {
    birth = parseCivilIsoDate(dob);
    datesOfBirth.set(dob, birth);
  }
  return birth;
}
