/*
 * Checks the year arithmetic around the required beginning date in three stages: the years in
 * which the applicable age may be reached, the side of the RBD on which a death falls, and the
 * first year of a spouse's distributions. The second and third stages are computed from the first,
 * so a wrong attainment year can surface in several tables. An incomplete birth date yields
 * several candidate years, and the rows cover candidates that agree as well as candidates that
 * don't.
 */
import { describe, expect, test } from 'vitest';
import {
  applicableAgeAttainYears,
  deriveRbdComparison,
  spouseDeferralStartYear,
} from './requiredBeginningDate.ts';

// Births before July 1949 use 70½: 70.5 + 5/12 rounds down to 70 for June 1944 (2014), and 70.5 +
// 6/12 to 71 for July (2015). Without a month, January 1 and July 1 are both tried, so 1948 gives
// two years, while 1955 gives the same year twice and lists it once.
test.each([
  [1944, 6, 30, [2014]],
  [1944, 7, 1, [2015]],
  [1949, 6, 30, [2019]],
  [1949, 7, 1, [2021]],
  [1950, 12, 31, [2022]],
  [1951, 1, 1, [2024]],
  [1958, 12, 31, [2031]],
  [1959, 1, 1, [2032, 2034]],
  [1960, 1, 1, [2035]],
  [1948, undefined, undefined, [2018, 2019]],
  [1949, undefined, undefined, [2019, 2021]],
  [1955, undefined, undefined, [2028]],
])('born %d-%s-%s, the applicable age is reached in %j', (year, month, day, years) => {
  expect(applicableAgeAttainYears(year, month, day)).toEqual(years);
});

// The RBD falls in the year after attainment. For a birth in 1955 that is 2029, so the flag
// decides a death in 2029 but contradicts the dates if it is true for 2020. For 1948 it is 2019 or
// 2020: a death in 2020 resolves with the flag true, since both candidates then agree, and stays
// open with it false.
describe('a death is placed by the birth, and within the year of the RBD by the plan', () => {
  test.each([
    [1955, undefined, 2020, false, 'before-rbd'],
    [1955, undefined, 2029, false, 'before-rbd'],
    [1955, undefined, 2029, true, 'on-or-after-rbd'],
    [1955, undefined, 2030, true, 'on-or-after-rbd'],
    [1948, undefined, 2020, true, 'on-or-after-rbd'],
    [1949, 6, 2021, true, 'on-or-after-rbd'],
    [1949, 7, 2021, false, 'before-rbd'],
    [1959, undefined, 2033, false, 'before-rbd'],
    [undefined, undefined, 2024, false, 'before-rbd'],

    [undefined, undefined, 2024, true, 'owner-birth-year-unknown'],
    [1955, undefined, 2020, true, 'assertion-contradicts-derivation'],
    [1955, undefined, 2030, false, 'assertion-contradicts-derivation'],
    [1948, undefined, 2020, false, 'birth-date-precision-insufficient'],
    [1949, undefined, 2021, true, 'birth-date-precision-insufficient'],
    [1959, undefined, 2033, true, 'born-1959-applicable-age-contested'],
    [1959, 5, 2034, false, 'born-1959-applicable-age-contested'],
  ])(
    'born %s-%s, died %d, had started: %s',
    (ownerBirthYear, ownerBirthMonth, ownerDeathYear, decedentHadStartedRmds, answer) => {
      const derivation = deriveRbdComparison({
        ownerDeathYear,
        decedentHadStartedRmds,
        ownerBirthYear,
        ownerBirthMonth,
      });
      // Comparisons and reasons share no string, so one column can hold either outcome.
      expect(derivation.kind === 'resolved' ? derivation.comparison : derivation.reason).toBe(
        answer,
      );
    },
  );

  test('the sentence names what would settle it', () => {
    const born = (
      ownerBirthYear: number,
      ownerDeathYear: number,
      decedentHadStartedRmds: boolean,
    ) => deriveRbdComparison({ ownerBirthYear, ownerDeathYear, decedentHadStartedRmds });
    // Only 1949 asks for the day as well, because the line between 70½ and the later ages runs
    // through that year.
    expect(born(1949, 2021, true)).toMatchObject({
      detail: expect.stringContaining(
        'supply ownerBirthMonth and ownerBirthDay (the July 1, 1949 70½ boundary) or correct',
      ),
    });
    expect(born(1948, 2020, false)).toMatchObject({
      detail: expect.stringContaining('supply ownerBirthMonth or correct ownerBirthYear'),
    });
    expect(born(1955, 2020, true)).toMatchObject({
      detail: expect.stringContaining(
        'derives death before the RBD (owner birth 1955, death year 2020)',
      ),
    });
  });
});

// The later of the year after the death and the last candidate year wins: 1950 gives 2022, so 2023
// stands, and 1959 gives 2032 and 2034, so 2034 is taken.
test.each([
  [2022, undefined, 2023],
  [2022, 1950, 2023],
  [2022, 1952, 2025],
  [2025, 1955, 2028],
  [2025, 1959, 2034],
])(
  'after a death in %d, the spouse of an owner born %s begins in %d',
  (deathYear, birthYear, startYear) => {
    expect(spouseDeferralStartYear(deathYear, birthYear)).toBe(startYear);
  },
);
