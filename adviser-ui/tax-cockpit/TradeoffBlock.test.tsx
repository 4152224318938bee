/*
 * Renders the same four rows once as cards and once as a table, and compares the text of each row.
 * Together the rows cover a missing figure, a change for the worse, one for the better and one
 * without a verdict.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import { TradeoffBlock } from './TradeoffBlock.tsx';
import type { MetricRow } from './tradeoffRows.ts';

/**
 * The delta follows from the proposal, so 2048 gives −3, and a null proposal gives a null delta.
 * `adverse` is set freely, because the component must repeat it and not work it out.
 */
const row = (name: string, adverse: boolean | null, proposal: number | null = 2): MetricRow => ({
  name,
  label: name,
  unit: 'year',
  metric: {
    baseline: 2051,
    proposal,
    delta: proposal && proposal - 2051,
    betterDirection: 'higher',
    adverse,
  },
});

const rows = [
  row('depletionYear', null, null),
  row('worse', true, 2048),
  row('better', false, 2054),
  row('contextual', null, 2051),
];

test.each([
  [
    'cards',
    [
      'depletionYearbaseline 2051proposal —delta —No verdict: in one of the plans money does not run out.',
      'worsebaseline 2051proposal 2048delta −3adverse tradeoff',
      'betterbaseline 2051proposal 2054delta +3',
      'contextualbaseline 2051proposal 2051delta 0',
    ],
  ],
  [
    'table',
    [
      'depletionYear — No verdict: in one of the plans money does not run out.2051——',
      'worse adverse tradeoff20512048−3',
      'better 20512054+3',
      'contextual 205120510',
    ],
  ],
] as const)(
  'as %s, it shows the verdicts of the document and none of its own',
  async (layout, texts) => {
    render(<TradeoffBlock title="Lifetime taxes" rows={rows} layout={layout} />);
    await expect.element(page.getByRole('heading', { name: 'Lifetime taxes' })).toBeVisible();
    const shown = page.getByRole(layout === 'cards' ? 'listitem' : 'row').elements();
    // The table also has a header row, so the last four are taken. Text of neighboring elements is
    // joined without spaces.
    expect(shown.map(({ textContent }) => textContent).slice(-4)).toEqual(texts);
  },
);
