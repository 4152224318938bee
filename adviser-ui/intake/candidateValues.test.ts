/*
 * Pins the texts under which intake candidates are shown: the name of a place in the plan, the
 * one-line summary of a record, a single formatted value, and the amount a saved plan holds now.
 * The tables feed their rows straight to one function each, so no row depends on another.
 */
import { expect, test } from 'vitest';
import {
  displayText,
  nameOfTarget,
  selectedRefreshValue,
  structuredSummary,
} from './candidateValues.ts';

// Paths count from 0 but names from 1, so index 3 reads "Account 4". The first four rows address
// whole records, where a name or label wins over the type; in the others the value has no
// influence on the name.
test.each([
  ['incomes[0]', { type: 'wages', annualGross: 1 }, 'Wages'],
  ['incomes[1]', { type: 'socialSecurity' }, 'Social Security'],
  ['incomes[2]', { type: 'recurring', label: 'Rent of the flat' }, 'Rent of the flat'],
  ['accounts[3]', { type: 'taxable', name: 'Joint brokerage' }, 'Joint brokerage'],
  ['accounts[3].costBasis', 20, 'Account 4: Cost basis'],
  ['household.people[0].retirementAge', 65, 'Person 1: Retirement age'],
  ['household.filingStatus', 'single', 'Filing status'],
])('%s is called what people call it', (target, value, name) => {
  expect(nameOfTarget(target, value)).toBe(name);
});

// A blank name is passed over in favour of the label, yet it still counts as one of the 4 fields.
test.each([
  [[1, 2, 3], '3 entries'],
  [[1], '1 entry'],
  [{ name: 'Ann' }, 'Ann · 1 field'],
  [
    { name: ' ', label: 'Rent', type: 'recurring', annualAmount: 12_000 },
    'Rent · recurring · $12,000 · 4 fields',
  ],
  [{ type: 'socialSecurity', piaMonthly: 2400.4 }, 'socialSecurity · piaMonthly $2,400 · 2 fields'],
  // Shows what a record is worth or pays, not its cost basis.
  [{ costBasis: 5, monthlyAmount: 2_000 }, '$2,000 · 2 fields'],
])('%j in one line', (value, line) => {
  expect(structuredSummary(value)).toBe(line);
});

test.each([
  [202_540, 'assumptions.recentAnnualMagi', '$202,540'],
  [65, 'household.people[0].retirementAge', '65'],
  [6.5, 'accounts[1].interestPct', '6.5%'],
  ['marriedFilingJointly', 'household.filingStatus', 'Married filing jointly'],
  ['OH', 'household.state', 'OH'],
  // A missing value must not look like 0.
  [null, 'household.people[0].retirementAge', '—'],
  ['', 'household.people[0].name', '(empty)'],
])('%j at %s reads %s', (value, target, text) => {
  expect(displayText(value, target)).toBe(text);
});

test('a candidate for a saved plan shows the amount that it would renew', () => {
  const refresh = {
    ...{ sourceIndex: 0, sourcePath: 'incomes[0].annualGross', field: 'annualGross' },
    proposedValue: 95_000,
    targetOptions: [{ path: 'incomes[1].annualGross', currentValue: 90_000 }],
  };
  // Without an argument the key is left out altogether, which stands for a candidate whose target
  // has not been chosen.
  const shown = (selectedTargetPath?: string) =>
    selectedRefreshValue({
      refresh: { ...refresh, ...(selectedTargetPath !== undefined && { selectedTargetPath }) },
    });
  expect(shown()).toBe('Choose a target');
  expect(shown('incomes[1].annualGross')).toBe('$90,000');
  // This path is not among `targetOptions`, so there is no current value to format.
  expect(shown('incomes[7].annualGross')).toBe('Target unavailable');
});
