/*
 * Checks the conversion of a view into chart data on one hand-made view. Its three links cover the
 * three outcomes: one is drawn, one has no amount, and one leads to an id that no node has.
 */
import { expect, test } from 'vitest';
import { toChartData } from './flowChartData.ts';
import type { YearCashFlowLink, YearCashFlowNode } from './yearCashFlowTypes.ts';

const node = (id: string, facts: Partial<YearCashFlowNode>): YearCashFlowNode => ({
  id,
  view: 'transfers',
  side: 'transfer',
  role: 'transferEndpoint',
  kind: 'account',
  kindLabel: id,
  personKey: 'household',
  personLabel: 'Household',
  label: id,
  amountPlanDollars: 5000,
  underlyingLineIds: [],
  unresolved: false,
  collapsed: false,
  flag: null,
  ...facts,
});

const link = (source: string, target: string, amountPlanDollars: number): YearCashFlowLink => ({
  id: `${source}->${target}`,
  view: 'transfers',
  source,
  target,
  amountPlanDollars,
  underlyingLineIds: [],
  flag: null,
  kind: 'employerMatch',
  kindLabel: 'Employer match',
  lineLabel: 'To Ann',
});

test('converts every amount, and links only what there is to draw', () => {
  // Just the first link can be drawn. The second carries 0, and the third names 'gone', which is
  // not among the nodes.
  const view = {
    nodes: [
      node('both', { totalInPlanDollars: 5000, totalOutPlanDollars: 2000 }),
      node('receives', { totalInPlanDollars: 5000, totalOutPlanDollars: 0 }),
      node('missing', { side: 'unfundedUse', role: 'unfundedUse', flag: 'unresolved' }),
    ],
    links: [link('both', 'receives', 5000), link('both', 'missing', 0), link('both', 'gone', 1)],
  };
  // The adjuster halves an amount only if it receives 2040 as the year: 5000 * 2040 / 2040 / 2 =
  // 2500. Passing another year, or the arguments in the wrong order, would change the labels.
  const { nodes, links } = toChartData(view, 2040, (year, amount) => (amount * 2040) / year / 2);
  expect(nodes.map(({ amountLabel }) => amountLabel)).toEqual([
    'in $2,500 / out $1,000',
    '$2,500',
    '$2,500',
  ]);
  // The third node is hatched because of its role, although its flag is 'unresolved' and not
  // 'unfunded'.
  expect(nodes.map(({ fill }) => fill)).toEqual([
    'var(--data-6)',
    'var(--data-6)',
    'url(#year-cash-flow-unfunded-hatch)',
  ]);
  expect(links).toEqual([
    {
      source: 0,
      target: 1,
      value: 2500,
      displayAmount: 2500,
      amountLabel: '$2,500',
      name: 'Employer match: $2,500',
      label: 'To Ann',
      flag: null,
      kind: 'employerMatch',
      kindLabel: 'Employer match',
    },
  ]);
});
