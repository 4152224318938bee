import { expect, test } from 'vitest';
import { bracketTax, scheduleOf } from './bracketTax.ts';
import { schedule } from './records/rateSchedule.ts';
import { recordOf } from './testing/retirementRelief.ts';
import { coupleIn2026 } from './testing/stateTaxYear.ts';

const printed = schedule([0, 1.4], [14_400, 2.5, 202], [19_200, 5, 322], [24_000, 6.4, 562]);

test.each([
  [-5, 0],
  [14_400, 201.6],
  [19_200, 322],
  // The printed 322, where the rows below add up to 321.60.
  [20_000, 362],
  [34_000, 1_202],
])('the tax on %d is %d', (taxable, tax) => {
  expect(bracketTax(printed, taxable)).toBeCloseTo(tax, 9);
  expect(bracketTax([], taxable)).toBe(0);
});

test.each([
  // 202 on the first 14,400, and 3.2 % of the rest.
  ['HI', 'headOfHousehold', 381.2],
  ['HI', 'marriedFilingSeparately', bracketTax(recordOf('HI').brackets.single, 20_000)],
  ['WI', 'marriedFilingSeparately', 352.8 + 436.48],
  ['WI', undefined, 700],
  // A state with two schedules goes by the federal status.
  ['GA', 'headOfHousehold', bracketTax(recordOf('GA').brackets.marriedFilingJointly, 20_000)],
] as const)('%s taxes 20,000 of the status %s by its own schedule', (code, stated, tax) => {
  const options = stated && { householdFacts: { stateFilingStatus: stated } };
  const rows = scheduleOf(recordOf(code), coupleIn2026, options ?? {});
  expect(bracketTax(rows, 20_000)).toBeCloseTo(tax, 9);
});
