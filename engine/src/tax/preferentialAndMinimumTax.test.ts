import { expect, test } from 'vitest';
import { packForYear } from '../params/packForYear.ts';
import {
  amtExemptionAfterPhaseOut,
  capitalGainsTaxStacked,
  tentativeMinimumTax,
} from './preferentialAndMinimumTax.ts';

const { pack } = packForYear(2026);

// For a single return: 15 % above 49,450, 20 % above 545,500.
test.each([
  [20_000, 29_450, 0],
  [20_000, 30_450, 150],
  [49_450, 1_000, 150],
  [540_000, 10_000, 825 + 900],
  [0, 600_000, 74_407.5 + 10_900],
  [600_000, 1_000, 200],
  [600_000, 0, 0],
])('on top of %d ordinary income, gains of %d bear %d', (ordinary, gains, tax) => {
  expect(capitalGainsTaxStacked(pack, 'single', ordinary, gains)).toBeCloseTo(tax, 9);
});

test.each([
  [400_000, 140_200],
  [1_000_000, 140_200],
  [1_100_000, 90_200],
  [1_280_400, 0],
  [2_000_000, 0],
])('a couple with a minimum-tax income of %d keeps an exemption of %d', (income, exemption) => {
  expect(amtExemptionAfterPhaseOut(pack, 'marriedFilingJointly', income)).toBe(exemption);
});

test.each([
  [0, 50_000, 0, 0],
  [100_000, 0, 100_000, 26_000],
  [344_500, 0, 344_500, 63_570 + 28_000],
  // The gains exceed the 59,450 that are left to tax. So all 59,450 are taxed as gains.
  [59_450, 200_000, 0, 1_500],
  // Form 6251, part III: the gains lie on the 81,850 of the regular tax, not on the 100,000 here.
  [1_100_000, 1_000_000, 81_850, 26_000 + 69_547.5 + 107_270],
])('a minimum-tax excess of %d with gains of %d on %d bears %d', (excess, gains, ordinary, tax) => {
  expect(tentativeMinimumTax(pack, 'single', excess, gains, ordinary)).toBeCloseTo(tax, 9);
});
