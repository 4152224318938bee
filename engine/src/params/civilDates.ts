/** A calendar day of the proleptic Gregorian calendar: no time of day, no time zone. */
export interface CivilDate {
  readonly year: number;
  readonly month: number;
  readonly day: number;
}

export const CIVIL_ISO_DATE = /^[0-9]{4}-[0-9]{2}-[0-9]{2}$/;

const LAST_YEAR = 9999;

/** Reads `YYYY-MM-DD`; null for any other text and for days that do not exist. */
export function parseCivilIsoDate(text: string): CivilDate | null {
  if (!CIVIL_ISO_DATE.test(text)) return null;
  const year = Number(text.slice(0, 4));
  const month = Number(text.slice(5, 7));
  const day = Number(text.slice(8, 10));
  if (year < 1 || month < 1 || month > 12 || day < 1 || day > daysInMonth(year, month)) return null;
  return { year, month, day };
}

export function isCivilIsoDate(text: string): boolean {
  return parseCivilIsoDate(text) !== null;
}

/**
 * The year at the start of a stored date, or NaN if the text does not start with one. The rest of
 * the text is not checked.
 */
export function isoYear(text: string): number {
  return wholeNumberOf(text.slice(0, 4));
}

export function isoMonth(text: string): number {
  return wholeNumberOf(text.slice(5, 7));
}

/** NaN for any text but digits. `Number` would return 0 for an empty text. */
function wholeNumberOf(digits: string): number {
  return /^[0-9]+$/.test(digits) ? Number(digits) : Number.NaN;
}

export function formatCivilDate({ year, month, day }: CivilDate): string {
  return `${padded(year, 4)}-${padded(month, 2)}-${padded(day, 2)}`;
}

/** The same day of another month, or that month's last day if it has no such day. */
export function addCalendarMonths(text: string, months: number): string | null {
  const date = parseCivilIsoDate(text);
  if (date === null || !Number.isSafeInteger(months)) return null;
  const monthsFromYearZero = date.year * 12 + date.month - 1 + months;
  const year = Math.floor(monthsFromYearZero / 12);
  if (year < 1 || year > LAST_YEAR) return null;
  const month = monthsFromYearZero - year * 12 + 1;
  return formatCivilDate({ year, month, day: Math.min(date.day, daysInMonth(year, month)) });
}

export function isLeapYear(year: number): boolean {
  return (year % 4 === 0 && year % 100 !== 0) || year % 400 === 0;
}

export function daysInMonth(year: number, month: number): number {
  if (month === 2) return isLeapYear(year) ? 29 : 28;
  return month === 4 || month === 6 || month === 9 || month === 11 ? 30 : 31;
}

const WEEKDAY_OFFSET_OF_MONTH = [0, 3, 2, 5, 0, 3, 5, 1, 4, 6, 2, 4];

/** 0 for Sunday to 6 for Saturday. */
export function dayOfWeek(year: number, month: number, day: number): number {
  // January and February count as part of the year before, so that the leap day ends a year.
  const y = month < 3 ? year - 1 : year;
  const leapDays = Math.floor(y / 4) - Math.floor(y / 100) + Math.floor(y / 400);
  return (y + leapDays + (WEEKDAY_OFFSET_OF_MONTH[month - 1] ?? 0) + day) % 7;
}

/**
 * The day on which a tax year's federal return is due, moved past weekends and the District of
 * Columbia's Emancipation Day (IRC § 7503); without extensions and disaster relief.
 */
export function ordinaryFederalFilingDeadline(taxYear: number): string | null {
  // Before the returns of 2006, the holiday did not move the deadline.
  if (!Number.isInteger(taxYear) || taxYear < 2006 || taxYear >= LAST_YEAR) return null;
  const year = taxYear + 1;
  const holiday = observedEmancipationDay(year);
  let day = 15;
  while (isWeekend(year, day) || day === holiday) day += 1;
  return formatCivilDate({ year, month: 4, day });
}

/** The day in April on which the District of Columbia observes the holiday of April 16. */
function observedEmancipationDay(year: number): number {
  const weekday = dayOfWeek(year, 4, 16);
  if (weekday === 6) return 15;
  return weekday === 0 ? 17 : 16;
}

function isWeekend(year: number, aprilDay: number): boolean {
  const weekday = dayOfWeek(year, 4, aprilDay);
  return weekday === 0 || weekday === 6;
}

function padded(value: number, digits: number): string {
  return String(value).padStart(digits, '0');
}
