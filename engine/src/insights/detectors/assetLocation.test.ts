/*
 * Tests the generator and the detector separately. The generator's swaps are compared weight by
 * weight, while the detector is checked for its card, for a preview that agrees with its own
 * evaluation, and for refusing when no move pays.
 */
import { expect, test } from 'vitest';
import { previewed, screened } from '../testing/screened.ts';
import { assetLocation } from './assetLocation.ts';
import { assetLocationGenerator } from './assetLocationCandidates.ts';

const spread = (usStocks: number, bonds: number, cash: number) => ({
  mode: 'static',
  weights: { usStocks, intlStocks: 0, bonds, cash },
});
/**
 * The brokerage holds 60,000 of bonds and the IRA below 100,000 of US stocks, so the bonds limit
 * the swap.
 */
const taxable = {
  id: 'brokerage',
  type: 'taxable',
  balance: 100_000,
  costBasis: 100_000,
  annualContribution: 0,
  allocation: spread(40, 60, 0),
};
const ira = {
  id: 'ira',
  type: 'traditional',
  kind: 'ira',
  balance: 200_000,
  annualContribution: 0,
  allocation: spread(50, 0, 50),
};
const roth = { ...ira, id: 'roth', type: 'roth', balance: 10_000, allocation: spread(0, 100, 0) };

test('bonds and stocks change places, dollar for dollar', () => {
  const { plan } = screened({ accounts: [taxable, ira, roth] });
  const spreads = assetLocationGenerator.generate({ plan }).map(({ id, metadata, planPatch }) => [
    id,
    metadata.swappedDollars,
    ...planPatch.accounts.map((account) => {
      const { weights } = (account as typeof ira).allocation;
      return [weights.usStocks, weights.bonds, weights.cash];
    }),
  ]);
  // In the full swap, 60,000 is 60 points of the brokerage but only 30 of the IRA, which is twice
  // as large. The last row trades with the Roth's 10,000, which is 5 points of the IRA.
  expect(spreads).toEqual([
    ['asset-location-bonds-to-traditional', 60_000, [100, 0, 0], [20, 30, 50], [0, 100, 0]],
    ['asset-location-bonds-to-traditional-half', 30_000, [70, 30, 0], [35, 15, 50], [0, 100, 0]],
    ['asset-location-stocks-to-roth', 10_000, [40, 60, 0], [45, 5, 50], [100, 0, 0]],
  ]);
});

test('the preview is the move that leaves most', () => {
  const ctx = screened({ accounts: [taxable, ira, roth] });
  expect(assetLocation.screen(ctx)).toMatchObject({
    evidence: [{ value: '$60,000', year: 2026 }],
    action: { scenarioName: 'Hold bonds in traditional, stocks in taxable' },
  });
  // The delta promised by the preview has to equal the one found when its patch is evaluated.
  const { impact, evaluation } = previewed(assetLocation, ctx);
  expect(evaluation.deltas.endingAfterTaxEstate).toBe(impact.endingAfterTaxEstateDelta);
  expect(impact.endingAfterTaxEstateDelta).toBeGreaterThan(1_000);
});

test('there is no preview where stocks would be spent before they have grown', () => {
  // Both accounts still have something to swap, so it is the pricing that turns the moves down,
  // not the generator.
  const large = { ...ira, balance: 2_000_000 };
  const ctx = screened({ accounts: [taxable, large], expenses: { baseAnnual: 90_000 } });
  expect(() => assetLocation.evaluate(ctx)).toThrow('none of these moves');
});

const { allocation: _, ...unspread } = ira;

// One percent of 100,000 is exactly 1,000 dollars of bonds, and a swap must exceed that.
// `unspread` has no allocation at all.
test.each([
  ['there is no traditional account', [taxable, roth]],
  ['there is little to move', [{ ...taxable, allocation: spread(99, 1, 0) }, ira]],
  ['its assets are not told apart', [taxable, unspread]],
])('no card where %s', (_, accounts) => {
  expect(assetLocation.screen(screened({ accounts }))).toBeNull();
});
