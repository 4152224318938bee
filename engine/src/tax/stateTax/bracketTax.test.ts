import { expect, test } from 'vitest';
import { schedule } from '../../params/state/rateSchedule.ts';
import { bracketTax } from './bracketTax.ts';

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
