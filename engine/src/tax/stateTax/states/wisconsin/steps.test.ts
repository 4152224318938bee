import { expect, test } from 'vitest';
import type { StateFilingStatus } from '../../../../params/stateFilingStatus.ts';
import { inYear } from '../../records/byYear.ts';
import { reliefAndWarnings } from '../../testing/retirementRelief.ts';
import { WISCONSIN_STANDARD_DEDUCTION } from './figures.ts';
import { wisconsinPersonalExemption, wisconsinStandardDeduction } from './steps.ts';

const config = inYear(WISCONSIN_STANDARD_DEDUCTION, 2026);

test.each<[StateFilingStatus, number, number]>([
  ['single', 20_119.5, 13_960],
  ['single', 20_120, 13_960],
  ['single', 30_120, 12_760],
  ['single', 136_453, 0],
  ['marriedFilingJointly', 39_040, 23_862.2],
  ['qualifyingSurvivingSpouse', 39_040, 23_862.2],
  ['marriedFilingSeparately', 23_780, 10_302.2],
  ['headOfHousehold', 30_120, 15_778.5],
  // From `secondSegmentStart` on, the same as for a single person.
  ['headOfHousehold', 60_120, 9_160],
])('the deduction of %s at %i is %d', (filingStatus, wisconsinIncome, expected) => {
  const deduction = wisconsinStandardDeduction({ wisconsinIncome, config, filingStatus });
  expect(deduction).toBeCloseTo(expected, 6);
});

test.each<[string, object, (number | string)[]]>([
  ['700 a person and 250 by age', {}, [2_350]],
  ['none for a dependent', { claimedAsDependent: true, age65EligibleCount: undefined }, [0]],
  [
    'none for unknown counts',
    { age65EligibleCount: undefined },
    [0, 'wi-exemption-counts-unknown'],
  ],
])('exemptions: %s', (_, changes, expected) => {
  const counts = { eligibleTaxpayerCount: 2, eligibleDependentCount: 1, age65EligibleCount: 1 };
  const facts = { claimedAsDependent: false, config, ...counts, ...changes };
  expect(reliefAndWarnings(wisconsinPersonalExemption(facts))).toEqual(expected);
});
