/*
 * Checks how a stream's PIA is found, from an entered amount or an earnings record, how it is
 * carried to the plan's first year, and what filling an empty year would add. The first import
 * binds no names and is there for its effect on the law data. Most tests share one worker, born in
 * 1964, who reaches 62 in 2026.
 */
import '../params/testing/lawKnownIn2026.ts';
import { expect, test } from 'vitest';
import { piaWithCostOfLivingIncreases } from './benefitAdjustments.ts';
import { resolveStreamPiaMonthly, streamPiaFromEarningsInput } from './streamPia.ts';
import { zeroYearReplacementGain, zeroYearSampleEarnings } from './zeroYearGain.ts';

const person = { dob: '1964-06-15', retirementAge: 60 };
/**
 * The rows run from 1986 to 2015, which leaves 2016 to 2025 empty before the year of eligibility.
 */
const earnings = Array.from({ length: 30 }, (_, index) => ({ year: 1986 + index, amount: 50_000 }));
const record = { piaMonthly: null, earnings };

test('increases are published, or else the plan assumes them', () => {
  expect(piaWithCostOfLivingIncreases(2_000, 2024, 2025, 2.5)).toEqual({
    piaMonthly: 2_107.4,
    standInYears: [],
  });
  // 2,107.4 × 1.025 is 2,160.085, so the expected 2,160 also shows that the amount is cut to a
  // dime.
  expect(piaWithCostOfLivingIncreases(2_000, 2024, 2026, 2.5)).toEqual({
    piaMonthly: 2_160,
    standInYears: [2026],
  });
  // The increases of 2009 and 2010 were published as none.
  expect(piaWithCostOfLivingIncreases(1_000, 2009, 2010, 2.5)).toEqual({
    piaMonthly: 1_000,
    standInYears: [],
  });
});

test('an entered amount stands as it is, 0 too', () => {
  const asOf = { startYear: 2030, colaAssumptionPct: 3 };
  // The record has earnings too, so this fails if 0 is taken for a missing amount and the PIA is
  // computed instead.
  expect(resolveStreamPiaMonthly({ piaMonthly: 0, earnings }, person, asOf)).toEqual({
    status: 'entered',
    piaMonthly: 0,
  });
  expect(resolveStreamPiaMonthly({ piaMonthly: null, earnings: [] }, person, asOf)).toEqual({
    status: 'noPiaNoEarnings',
  });
});

test('a computed amount is carried to the first year of the plan', () => {
  const atEligibility = resolveStreamPiaMonthly(record, person, null);
  const atStart = resolveStreamPiaMonthly(record, person, {
    startYear: 2028,
    colaAssumptionPct: 2,
  });
  // Narrows both results to the variant that has `detail` and `standInColaYears`.
  if (atEligibility.status !== 'fromEarnings' || atStart.status !== 'fromEarnings') {
    throw new Error('the record gives a PIA');
  }
  expect(atEligibility.piaMonthly).toBe(atEligibility.detail.piaMonthly);
  expect(atStart.standInColaYears).toEqual([2026, 2027]);
  // Two increases of 2 % make 1.0404. The comparison is loose because amounts are rounded along
  // the way.
  expect(atStart.piaMonthly / atEligibility.piaMonthly).toBeCloseTo(1.02 ** 2, 3);
});

test('a record that runs past 61 is read up to 61', () => {
  const late = { piaMonthly: null, earnings: [...earnings, { year: 2031, amount: 90_000 }] };
  // The row of 2031 would make 2031 the latest year, but it is capped at 2025, the year in which
  // the worker turns 61.
  expect(streamPiaFromEarningsInput(late, person)?.lastEarningsYear).toBe(2025);
});

test.each([
  [62, 60, 62],
  [null, 60, 60],
  // Without a retirement age wages go on, and so do covered earnings.
  [null, null, 62],
])('a projection through %s with retirement at %s ends at %d', (throughAge, retirementAge, age) => {
  const projected = { ...record, earningsProjection: { assumedAnnualEarnings: null, throughAge } };
  // The projection's own age comes first, then the retirement age, then 62.
  const input = streamPiaFromEarningsInput(projected, { ...person, retirementAge });
  expect(input?.projection).toEqual({ assumedAnnualEarnings: null, throughAge: age });
});

test('what the last year without earnings is worth', () => {
  const input = streamPiaFromEarningsInput(record, person);
  if (input === null) throw new Error('there is a record');
  expect(zeroYearSampleEarnings(input)).toBe(50_000);
  // The year is 2025 because it is the latest of the empty years. The second gain includes the
  // increases of 2026 and 2027.
  const gain = zeroYearReplacementGain(input, 50_000, { startYear: 2028, colaAssumptionPct: 2 });
  // 50,000 over 35 years is 119 a month of average earnings, of which the 15 % tier pays 17.8.
  expect(gain).toMatchObject({ year: 2025, gainMonthly: 17.8, startYearGainMonthly: 18.6 });

  // If the last year has two rows, the later one counts.
  const twoJobs = { ...input, earnings: [...earnings, { year: 2015, amount: 9_000 }] };
  expect(zeroYearSampleEarnings(twoJobs)).toBe(9_000);

  expect(zeroYearReplacementGain(input, 0)).toBeNull();
  expect(zeroYearReplacementGain({ ...input, dobYear: 1910 }, 50_000)).toBeNull();
  // The projection fills the years after 2015, so no empty year is left to replace, and the sample
  // becomes its 20,000 instead of the last row's 50,000.
  const full = { ...input, projection: { throughAge: 62, assumedAnnualEarnings: 20_000 } };
  expect(zeroYearReplacementGain(full, 50_000)).toBeNull();
  expect(zeroYearSampleEarnings(full)).toBe(20_000);
});
