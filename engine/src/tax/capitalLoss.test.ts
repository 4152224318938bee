import { expect, test } from 'vitest';
import { applyCapitalLossCarryforward } from './capitalLoss.ts';

// The columns: carried loss, ordinary income, the year's gain or loss; then the resulting net gain
// and the loss that is carried on.
test.each([
  [0, 50_000, 4_000, 4_000, 0],
  [0, 50_000, -1_000, -1_000, 0],
  [10_000, 50_000, 4_000, -3_000, 3_000],
  [10_000, 50_000, 12_000, 2_000, 0],
  [1_000, 50_000, -5_000, -3_000, 3_000],
  [0, 0, -5_000, -3_000, 2_000],
])(
  'a carried loss of %d, an income of %d and a result of %d',
  (carried, ordinary, result, net, remaining) => {
    expect(applyCapitalLossCarryforward(carried, ordinary, result, 3_000)).toMatchObject({
      ordinaryAfter: ordinary,
      netCapitalGain: net,
      remaining,
    });
  },
);
