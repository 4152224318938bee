import { formatCivilDate } from '#engine/params/civilDates.ts';

/**
 * The last business day before today, as YYYY-MM-DD. Today's prices do not count, because they are
 * published only at the end of the day.
 */
export function latestPriceDateIso(now = new Date()): string {
  let day = daysAfter(now, -1);
  while (isWeekend(day) || isFederalHoliday(day)) day = daysAfter(day, -1);
  return formatCivilDate({
    year: day.getFullYear(),
    month: day.getMonth() + 1,
    day: day.getDate(),
  });
}

function daysAfter(day: Date, days: number): Date {
  return new Date(day.getFullYear(), day.getMonth(), day.getDate() + days);
}

const [SUNDAY, MONDAY, THURSDAY, FRIDAY, SATURDAY] = [0, 1, 4, 5, 6];

function isWeekend(day: Date): boolean {
  return day.getDay() === SUNDAY || day.getDay() === SATURDAY;
}

/** As month and day. If one falls on a weekend, the nearest weekday is a holiday. */
const FIXED_HOLIDAYS = new Set(['1/1', '6/19', '7/4', '11/11', '12/25']);

/**
 * Holidays on a fixed weekday, by month. `from` is the first day of the month on which the holiday
 * can fall.
 */
const MOVING_HOLIDAYS = new Map([
  [1, { weekday: MONDAY, from: 15 }],
  [2, { weekday: MONDAY, from: 15 }],
  [5, { weekday: MONDAY, from: 25 }],
  [9, { weekday: MONDAY, from: 1 }],
  [10, { weekday: MONDAY, from: 8 }],
  [11, { weekday: THURSDAY, from: 22 }],
]);

function isFederalHoliday(day: Date): boolean {
  const moving = MOVING_HOLIDAYS.get(day.getMonth() + 1);
  const date = day.getDate();
  return (
    (day.getDay() === moving?.weekday && date >= moving.from && date < moving.from + 7) ||
    isFixedHoliday(day) ||
    (day.getDay() === MONDAY && isFixedHoliday(daysAfter(day, -1))) ||
    (day.getDay() === FRIDAY && isFixedHoliday(daysAfter(day, 1)))
  );
}

function isFixedHoliday(day: Date): boolean {
  return FIXED_HOLIDAYS.has(`${day.getMonth() + 1}/${day.getDate()}`);
}
