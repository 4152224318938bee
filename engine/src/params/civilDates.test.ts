import { describe, expect, test } from 'vitest';
import {
  addCalendarMonths,
  dayOfWeek,
  daysInMonth,
  formatCivilDate,
  ordinaryFederalFilingDeadline,
  parseCivilIsoDate,
} from './civilDates.ts';

describe('parseCivilIsoDate', () => {
  test.each(['2024-02-29', '2000-02-29', '0001-01-01', '9999-12-31'])('reads %s', (text) => {
    const date = parseCivilIsoDate(text);
    expect(date && formatCivilDate(date)).toBe(text);
  });

  test.each([
    '2023-02-29',
    '1900-02-29',
    '2024-04-31',
    '2024-13-01',
    '2024-00-10',
    '0000-01-01',
    '2024-2-29',
    '2024-02-29T00:00',
    ' 2024-02-29',
    '+2024-02-29',
    '2024-02-29\n',
    '٢٠٢٤-02-29',
  ])('refuses %j', (text) => {
    expect(parseCivilIsoDate(text)).toBeNull();
  });
});

test.each([
  ['2024-01-31', 1, '2024-02-29'],
  ['2023-01-31', 1, '2023-02-28'],
  ['2024-03-31', -1, '2024-02-29'],
  ['2024-05-15', -17, '2022-12-15'],
  ['2024-05-15', 0, '2024-05-15'],
  ['0001-01-15', -1, null],
  ['9999-12-01', 1, null],
  ['2024-05-15', 0.5, null],
  ['2024-05-15', 2 ** 53, null],
  ['2024-02-30', 1, null],
])('%s moved by %d months is %s', (text, months, expected) => {
  expect(addCalendarMonths(text, months)).toBe(expected);
});

test('each month has its days', () => {
  const lengths = Array.from({ length: 12 }, (_, month) => daysInMonth(2024, month + 1));
  expect(lengths).toEqual([31, 29, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31]);
});

test('dayOfWeek agrees with the calendar over a whole Gregorian cycle', () => {
  for (let day = 0; day < 146_097; day += 1) {
    const instant = new Date(Date.UTC(1900, 0, 1 + day));
    const weekday = dayOfWeek(
      instant.getUTCFullYear(),
      instant.getUTCMonth() + 1,
      instant.getUTCDate(),
    );
    if (weekday !== instant.getUTCDay()) expect(instant.toISOString()).toBe(weekday);
  }
});

test.each([
  [2005, null],
  [2006, '2007-04-17'],
  [2010, '2011-04-18'],
  [2016, '2017-04-18'],
  [2021, '2022-04-18'],
  [2025, '2026-04-15'],
  [2027, '2028-04-18'],
  [2028, '2029-04-17'],
  [9998, '9999-04-15'],
  [9999, null],
  [2025.5, null],
])('the return for %d is due on %s', (taxYear, deadline) => {
  expect(ordinaryFederalFilingDeadline(taxYear)).toBe(deadline);
});
