/*
 * Checks how issues are assigned to sections, found by path and dropped once their list item is
 * gone, and how equal titles are told apart. Only the section lists take parsed issues; the other
 * issue queries work on the raw strings.
 */
import { expect, test } from 'vitest';
import { parseIssues } from './issueParsing.ts';
import {
  hasIssueAt,
  hasIssueUnder,
  issuesForSection,
  sectionsWithIssues,
  withoutIssuesBeyond,
} from './issueQueries.ts';
import { ordinalSuffixes } from './ordinalSuffixes.ts';

/**
 * This issue and the next concern the same income, yet belong to different sections, so the field
 * decides and not just the list.
 */
const benefit = 'incomes.1.piaMonthly: Enter a number';
const wage = 'incomes.1.annualGross: Enter a number';
const loss = 'household.capitalLossCarryforward: Enter a number';
const facts = 'retirementActionEligibilityFacts.deductibleIraContributions.0.taxYear: wrong';
/**
 * Has no `: `, so `splitIssue` gives it the path `(root)`.
 */
const whole = 'more is wrong here than can be listed';

test('each section lists what it can mend, and all that no section holds', () => {
  const issues = parseIssues([whole, loss, wage, facts, benefit]);
  const listed = (key: Parameters<typeof issuesForSection>[1]) =>
    issuesForSection(issues, key).map(({ path }) => path.split('.').at(-1));
  // The result keeps the order of the input, in which `facts` comes before `benefit`.
  expect(listed('social-security')).toEqual(['(root)', 'taxYear', 'piaMonthly']);
  expect(listed('income')).toEqual(['(root)', 'annualGross', 'taxYear']);
  expect(listed('strategy')).toEqual(['(root)', 'capitalLossCarryforward', 'taxYear']);
});

test('each issue leads to a section, that of the plan as a whole to none', () => {
  const scenario = 'scenarios.0.name: Enter a value';
  const sections = new Set(['scenarios', 'strategy', 'social-security']);
  expect(sectionsWithIssues([scenario, facts, whole, loss, benefit])).toEqual(sections);
});

test('issues are found at a place and under it', () => {
  const issues = ['incomeFloor.ladders.1.startYear: wrong', whole];
  expect(hasIssueUnder(issues, 'accounts', ['incomeFloor', 'ladders', '1'])).toBe(true);
  // Paths match by whole segments: `ladders.10` is not `ladders.1`, and `lad` is only part of a
  // segment.
  expect(hasIssueUnder(issues, 'incomeFloor.ladders.10', 'incomeFloor.lad')).toBe(false);
  expect(hasIssueAt(issues, 'incomeFloor.ladders.1.startYear')).toBe(true);
  expect(hasIssueAt(issues, 'incomeFloor.ladders.1')).toBe(false);
});

test('issues of items that a list no longer has are left out', () => {
  const kept = [
    'incomeFloor.ladders: wrong',
    'incomeFloor.ladders.1.startYear: wrong',
    'accounts.2.name: wrong',
  ];
  // With two items left, positions 0 and 1 remain. Position 10 must be compared as a number, since
  // as text it would sort before 2.
  const gone = ['incomeFloor.ladders.2.startYear: wrong', 'incomeFloor.ladders.10: wrong'];
  expect(withoutIssuesBeyond([...kept, ...gone], 'incomeFloor.ladders', 2)).toEqual(kept);
});

test('equal titles are numbered', () => {
  expect(ordinalSuffixes(['Roth', 'Cash', 'Roth'])).toEqual([' (1)', '', ' (2)']);
});
