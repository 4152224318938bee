import '../params/testing/lawKnownIn2026.ts';
import { expect, test } from 'vitest';
import {
  capAuxiliaryForFamilyMaximum,
  currentSpouseMonthlyUnderFamilyMaximum,
  disabledFamilyMaximumOfWorker,
  familyMaximumMonthlyFromPia,
  spouseDualEntitlementMonthly,
} from './familyMaximum.ts';

const workerDob = { year: 1964, month: 6, day: 15 };

test('the family maximum of a worker who turns 62 in 2026', () => {
  expect(
    [0, 1_000, 2_000, 3_000, 4_000].map((pia) => familyMaximumMonthlyFromPia(pia, 2026)),
  ).toEqual(
    // Of the PIA, 150 % up to 1,643, 272 % up to 2,371, 134 % up to 3,093, and 175 % above.
    [0, 1_500, 3_435.5, 5_287.5, 6_999.3],
  );
  expect(familyMaximumMonthlyFromPia(2_000, 1970)).toBe(familyMaximumMonthlyFromPia(2_000, 2030));
});

// For 2026, the PIA is 90 % of average earnings up to 1,286, and 32 % of those above. For 2015 this
// limit was 826, which increases have since raised to 1,119.
test.each([
  [900, 62, 900],
  [1_200, 62, 1_206.2],
  [1_200, 64, 1_206.2],
  [1_200, 51, 1_463.2],
  [1_715, 62, 2_572.5],
  [2_400, 62, 3_600],
])('with a PIA of %d and disabled at %d, all benefits come to at most %d', (pia, onsetAge, max) => {
  expect(disabledFamilyMaximumOfWorker(pia, workerDob, { onsetAge })).toBe(max);
});

test('a benefit on the record takes at most what the maximum leaves', () => {
  const worker = { workerPiaMonthly: 2_000, workerDob };
  const capped = (auxiliaryMonthly: number, familyMaximumMonthly?: number) =>
    capAuxiliaryForFamilyMaximum({
      ...worker,
      auxiliaryMonthly,
      ...(familyMaximumMonthly !== undefined && { familyMaximumMonthly }),
    });
  expect([capped(1_000), capped(2_000), capped(1_000, 2_600), capped(1_000, 1_900)]).toEqual([
    1_000, 1_435.5, 600, 0,
  ]);
});

// Own PIA, own benefit, half of the worker's PIA, share of the spouse's part that is paid, total.
test.each([
  [800, 700, 1_000, 0.75, 850],
  [800, 700, 1_000, 0.7, 840],
  [1_000, 1_100, 1_000, 0.75, 1_100],
  [1_000, 1_200, 900, 1, 1_200],
  // Delayed credits are kept only where they are worth more than the spouse's part.
  [800, 992, 1_500, 1, 1_500],
  [0, 0, 1_000, 0.65, 650],
])('an own PIA of %d paid at %d, beside %d as a spouse', (pia, actual, base, factor, total) => {
  expect(
    spouseDualEntitlementMonthly({
      ownPiaMonthly: pia,
      ownActualMonthly: actual,
      spouseBaseMonthly: base,
      spouseFactor: factor,
    }),
  ).toBeCloseTo(total, 9);
});

test('a current spouse draws on half of the PIA', () => {
  expect(
    currentSpouseMonthlyUnderFamilyMaximum({
      workerPiaMonthly: 3_000,
      workerDob,
      ownPiaMonthly: 800,
      ownActualMonthly: 560,
      spouseFactor: 0.75,
    }),
  ).toBeCloseTo(560 + 700 * 0.75, 9);
});
