/*
 * Checks that ages are counted in whole months, with the cases around birthdays, month ends and
 * invalid dates, and that the two year helpers use January 1 and December 31.
 */
import { expect, test } from 'vitest';
import { ageAtYearEnd, ageAtYearStart, ageOnDate } from './ageOnDate.ts';

test.each([
  ['the 65th birthday', '1959-12-31', '2024-12-31', 65],
  ['the day before', '1960-01-01', '2024-12-31', 64 + 11 / 12],
  ['six months on', '1960-03-15', '2019-09-15', 59.5],
  ['a month without the birthday', '1960-02-29', '2021-02-28', 60 + 11 / 12],
  ['the birth', '1960-03-15', '1960-03-15', 0],
  ['before the birth', '1960-03-15', '1960-03-14', undefined],
  ['a birth on no day', '1961-02-29', '2021-02-28', undefined],
  ['a date that is none', '1960-03-15', '2021-02-29', undefined],
])('on %s', (_, dob, date, age) => {
  expect(ageOnDate(dob, date)).toBe(age);
});

test('a year starts and ends a year less a day apart', () => {
  expect(ageAtYearStart('1960-01-01', 2024)).toBe(64);
  // January 1 falls a day short of a full month: 768 months begun, less one, is 767, or 63 11/12
  // years.
  expect(ageAtYearStart('1960-01-02', 2024)).toBe(63 + 11 / 12);
  expect(ageAtYearEnd('1960-01-02', 2024)).toBe(64 + 11 / 12);
});
