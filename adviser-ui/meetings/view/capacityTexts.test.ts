/*
 * Checks the wording of spending capacity figures: year lists, the slack cell, bounds on the
 * difference and the credit notes. The tests share one capacity result and override single fields
 * of it by spreading.
 */
import { expect, test } from 'vitest';
import type { SpendingCapacityComparison } from '#engine/compare/spendingCapacity.ts';
import { samplePlan } from '#engine/model/testing/samplePlan.ts';
import { proposalSlackCell, unpricedCreditNotes } from './capacityTexts.ts';
import { capacityDifference, yearRuns } from './meetingFormats.ts';

const plan = samplePlan();
/**
 * Both sides use the same plan, so equal credit fields lead to equal notes.
 */
const plans = { baseline: plan, proposal: plan };
/**
 * Holds the fields that these tests rely on, hence the cast. The slack of −60 together with a
 * sustained base is the case in which rounding alone makes the slack negative.
 */
const capacity = {
  maxBaseAnnual: { baseline: 100_000, proposal: 90_000, delta: -10_000 },
  spendingSlack: { baseline: 0, proposal: -60, delta: -60 },
  baselineConverged: true,
  proposalConverged: true,
  proposalSustainsCurrentBase: true,
  baselineAcaGrossPremiumYears: [],
  proposalAcaGrossPremiumYears: [2027, 2028, 2029, 2031],
  baselineAcaGrossPremiumReasons: [],
  proposalAcaGrossPremiumReasons: ['tax-exempt-interest-unknown'],
  baselineAcaGrossPremiumDirection: null,
  proposalAcaGrossPremiumDirection: 'conservative',
} as unknown as SpendingCapacityComparison;

test('years in a row become one item, without a comma before the last', () => {
  // The input is out of order on purpose: 2034 comes first and still ends up last.
  expect(yearRuns([2034, 2027, 2028, 2029, 2031, 2033])).toBe('2027 to 2029, 2031, 2033 and 2034');
  expect(yearRuns([2030])).toBe('2030');
});

test('spending that holds is not said to fall short by what was rounded off', () => {
  expect(proposalSlackCell(capacity)).toBe('Under $100 a year (current spending holds)');
  // Null is not a confirmation that spending holds, so the amount itself is shown.
  expect(proposalSlackCell({ ...capacity, proposalSustainsCurrentBase: null })).toBe('−$60');
});

test.each([
  [true, true, '−$10,000'],
  [true, false, '≥ −$10,000'],
  [false, true, '≤ −$10,000'],
  [false, false, '—'],
])(
  'a search that ended early makes the difference a bound (%s, %s)',
  (baseline, proposal, text) => {
    // An unfinished search gives a lower bound for its side. If the proposal may be higher, the
    // difference is at least −$10,000; if the baseline may be higher, it is at most that; if both
    // may be, nothing can be said.
    const ended = { baselineConverged: baseline, proposalConverged: proposal };
    expect(capacityDifference({ ...capacity, ...ended })).toBe(text);
  },
);

test('a credit that has no price is told once, with what it does to the amount', () => {
  const note =
    'The premium tax credit is not counted in 2027 to 2029 and 2031 (tax-exempt interest is unknown). The solve budgets the full Marketplace premium in those years, so with a credit there the household could likely spend somewhat more than this figure.';
  expect(unpricedCreditNotes(capacity, plans)).toEqual([`Proposal: ${note}`]);
  const both = {
    ...capacity,
    baselineAcaGrossPremiumYears: capacity.proposalAcaGrossPremiumYears,
    baselineAcaGrossPremiumReasons: capacity.proposalAcaGrossPremiumReasons,
    baselineAcaGrossPremiumDirection: capacity.proposalAcaGrossPremiumDirection,
  };
  expect(unpricedCreditNotes(both, plans)).toEqual([`Baseline and proposal: ${note}`]);
  // Without a maximum there is no figure to move, so the note speaks of the cost instead.
  const none = { ...capacity, maxBaseAnnual: { ...capacity.maxBaseAnnual, proposal: null } };
  expect(unpricedCreditNotes(none, plans)[0]).toMatch(
    /, so a credit there would lower that cost\.$/,
  );
});
