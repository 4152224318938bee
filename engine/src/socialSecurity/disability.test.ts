/*
 * Checks the month arithmetic of the disability schedule: the first paid month, the split of a
 * year at full retirement age, and the cases that yield no schedule. One birth date serves the
 * schedule tests, so their expected months can be counted from it.
 */
import { expect, test } from 'vitest';
import {
  inSsdiWindow,
  ssdiFirstPayableMonthIndex,
  ssdiMonthsInYear,
  ssdiSchedule,
  ssdiSuspendedBySga,
} from './disability.ts';

const dob = { year: 1970, month: 6, day: 10 };

// With no onset month, the five waiting months run from January, so June is paid. Onset in August
// makes September the first full month, and February the first paid.
test.each([
  [{ onsetAge: 50 }, 2020, 6],
  [{ onsetAge: 50, onsetMonth: 1 }, 2020, 7],
  [{ onsetAge: 50, onsetMonth: 8 }, 2021, 2],
])('a disability from %o is first paid in %d-%d', (onset, year, month) => {
  expect(ssdiFirstPayableMonthIndex(1970, onset)).toBe(year * 12 + month - 1);
});

test('the year of full retirement is split, and no year of work in it suspends', () => {
  const schedule = ssdiSchedule(dob, { onsetAge: 50 });
  if (schedule === null) throw new Error('a disability at 50 is paid');
  const windows = [2019, 2020, 2036, 2037, 2038].map((year) => {
    const months = ssdiMonthsInYear(schedule, year);
    return [months.disability, months.retirement, inSsdiWindow(months)];
  });
  expect(windows).toEqual([
    [0, 0, false],
    [7, 0, true],
    [12, 0, true],
    [5, 7, false],
    [0, 12, false],
  ]);
});

test('a disability whose first month would be that of full retirement is none', () => {
  // Full retirement comes in June 2037.
  expect(ssdiSchedule(dob, { onsetAge: 67 })).toBeNull();
  // November 2036 leads to May 2037, one month before full retirement; December leads to June
  // itself.
  expect(ssdiSchedule(dob, { onsetAge: 66, onsetMonth: 11 })).not.toBeNull();
  expect(ssdiSchedule(dob, { onsetAge: 66, onsetMonth: 12 })).toBeNull();
});

test('work suspends above the limit, not at it', () => {
  expect(ssdiSuspendedBySga(20_280, 20_280)).toBe(false);
  expect(ssdiSuspendedBySga(20_280.01, 20_280)).toBe(true);
});
