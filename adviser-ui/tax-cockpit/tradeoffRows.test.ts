/*
 * Checks the rows and texts made from a computed comparison: which figures appear, that labels are
 * unique in a block, and which figures lead for an aim.
 */
import { expect, test } from 'vitest';
import { computeTaxCockpit } from '#engine/compare/taxStrategy/cockpit.ts';
import { proposedActions } from '#engine/compare/taxStrategy/testing/proposedActions.ts';
import { leadingRows, leftOutText, tradeoffBlocks } from './tradeoffRows.ts';

const { tradeoffs } = computeTaxCockpit(proposedActions());

test('shows every figure of the document once, and says what it lacks', () => {
  const blocks = tradeoffBlocks(tradeoffs);
  // `successAdjustments` was not calculated for this request and is null, on which `Object.values`
  // would throw.
  const { successAdjustments: _, presentationContract: __, ...dimensions } = tradeoffs.dimensions;
  const metrics = Object.values(dimensions).flatMap((dimension) =>
    Object.values(dimension).filter((value) => value !== null && typeof value === 'object'),
  );
  const shown = blocks.flatMap(({ rows }) => rows);
  // Only objects with a `betterDirection` count as figures. Other nested objects are no rows and
  // drop out.
  expect(new Set(shown.map(({ metric }) => metric))).toEqual(
    new Set(metrics.filter((metric) => 'betterDirection' in metric)),
  );
  for (const { rows } of blocks) {
    // Labels need to differ only within a block: "Shortfall" stands under both spending and the
    // survivor's years.
    expect(new Set(rows.map(({ label }) => label)).size).toBe(rows.length);
  }
  expect(leftOutText(tradeoffs)).toBe(
    'Not worked out here: the highest spending that lasts, success rates, and the range of the estate.',
  );
});

test.each([
  ['max-after-tax-estate', 'After-tax estate'],
  ['max-spending-durability', 'Money runs out in'],
] as const)('%s is led by its own figure', (aim, first) => {
  expect(leadingRows(tradeoffs, aim).map(({ label }) => label)).toEqual([
    first,
    'Lifetime taxes and penalties',
    'Medicare surcharges',
  ]);
});
