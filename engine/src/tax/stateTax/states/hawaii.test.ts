import { expect, test } from 'vitest';
import { hawaiiTaxForStatus } from './hawaii.ts';
import { recordOf } from './testing/retirementRelief.ts';

// The rate schedule for heads of household: 202 on the first 14,400, and 3.2 % of the rest.
test('a head of household in Hawaii has a schedule of their own', () => {
  const { brackets, bracketsHeadOfHousehold } = recordOf('HI');
  const { single, marriedFilingJointly } = brackets;
  expect(
    hawaiiTaxForStatus(20_000, single, marriedFilingJointly, bracketsHeadOfHousehold),
  ).toBeCloseTo(381.2, 9);
});
