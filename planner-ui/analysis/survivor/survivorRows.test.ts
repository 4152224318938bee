/*
 * Checks the texts and the sorting of rows behind the survivor page. The lever's summary is tested
 * alone. The other tests build their rows from one row that has nothing to show and change only
 * the fields that matter, so each result can be traced to those fields.
 */
import { expect, test } from 'vitest';
import type { LeverReason } from '#engine/decisions/conversionLever.ts';
import type { SurvivorTimingRow } from '#engine/decisions/survivorTransition.ts';
import { partitionByContent } from './emptyTimings.ts';
import { leverWindowText } from './leverTexts.ts';
import { survivorAnswer } from './survivorAnswer.ts';

/**
 * Each tuple holds a year, its reason and then any number of notes.
 */
const lever = (...years: [number, LeverReason, ...string[]][]) =>
  leverWindowText(years.map(([year, reason, ...notes]) => ({ year, reason, notes })));

test('says when the lever converts more, and why not otherwise', () => {
  // Years with the same reason are gathered even if others lie between them, as 2026 and 2030 are.
  // The note given for 2027 and 2030 appears once.
  expect(
    lever(
      [2026, 'no-room'],
      [2027, 'raised', 'Trimmed.'],
      [2028, 'raised'],
      [2029, 'raised'],
      [2030, 'no-room', 'Trimmed.'],
      [2031, 'covered'],
    ),
  ).toEqual({
    summary:
      'adds conversions in 2027 to 2029; no room left in the 12% bracket in 2026 and 2030; your plan already converts at or past the top of the 12% bracket in 2031',
    notes: ['Trimmed.'],
  });
  expect(lever([2026, 'named-conversions'], [2027, 'named-conversions']).summary).toBe(
    'no added conversions; a conversion your plan names replaces its conversion strategy in 2026 and 2027',
  );
});

const year = { year: 2040, magi: 0, tax: 0, requiredShortfall: 0, filingStatus: 'single' } as const;
/**
 * The figures 0.4 and -0.4 are not zero but lie within the limit of 0.5 on either side, so this
 * row also tests the tolerance and the use of absolute values.
 */
const nothing: SurvivorTimingRow = {
  deceasedPersonId: 'ben',
  deathAge: 80,
  deathYear: 2040,
  endYear: 2050,
  filingTimeline: [],
  lastJointYear: year,
  firstSurvivorYear: year,
  ssBeforeDeath: 0.4,
  ssAfterDeath: 0,
  irmaaYears: [],
  ssa44PremiumSavings: 0,
  ssa44ReliefYearSavings: 0,
  survivorShortfallYears: 0,
  minSurvivorInvestable: 0,
  baseEndingAfterTaxEstate: -0.4,
  baseLifetimeTax: 0,
  conversionLever: { estateDelta: 0, lifetimeTaxDelta: 0, years: [] },
};

test('sets timings apart that have nothing to show', () => {
  // A shortfall of 0.6 in the last joint year is over the limit, so the couple was short before
  // the death and the nine years are not new.
  const alreadyShort = {
    ...nothing,
    survivorShortfallYears: 9,
    lastJointYear: { ...year, requiredShortfall: 0.6 },
  };
  const newlyShort = { ...nothing, survivorShortfallYears: 9 };
  // Exactly 0.5 no longer counts as about zero, which makes this row live.
  const withBenefit = { ...nothing, ssAfterDeath: 0.5 };
  expect(partitionByContent([newlyShort, nothing, withBenefit, alreadyShort])).toEqual({
    live: [newlyShort, withBenefit],
    degenerate: [nothing, alreadyShort],
  });
});

test.each([
  [{ 70: 0, 75: 0 }, 'In steady markets, Ann can pay for what is needed'],
  [{ 70: 5, 75: 3 }, 'Ann runs short at each of these ages, for up to 5 years'],
  [{ 70: 1, 75: 1, 80: 0 }, 'Ann runs short if Ben dies at 70 or 75, for 1 year'],
  [{ 85: 2 }, 'Ann runs short if Ben dies at 85, for 2 years'],
  [{}, undefined],
])('years short by age of death, %o: %s', (yearsShort, answer) => {
  // The benefit of 1 keeps each row live, even one without short years.
  const shown = Object.entries(yearsShort).map(([age, survivorShortfallYears]) => ({
    ...nothing,
    ssAfterDeath: 1,
    deathAge: Number(age),
    survivorShortfallYears,
  }));
  // The added empty row must be dropped before counting. Otherwise two short rows out of three
  // would not read "at each of these ages", and the case without ages would get an answer.
  expect(survivorAnswer([...shown, nothing], { dies: 'Ben', stays: 'Ann' })).toBe(answer);
});
