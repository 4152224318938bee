import { createMemoryRouter, RouterProvider } from 'react-router';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import { type YearFigures, yearDisplayFigures } from '#engine/projection/yearFigures.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import { exampleOf } from '../../examples/testing/exampleOf.ts';
import { render } from '../../kit/renderForTest.tsx';
import { YearByYearLedger } from './YearByYearLedger.tsx';

/** Renders an example's first year with the given changes, and returns access to its cells. */
async function cellsOf(year: Partial<YearResult>, figures: Partial<YearFigures> = {}) {
  const plan = exampleOf('example-couple');
  const [first] = projectPlan(plan, { startYear: EXAMPLE_FIXED_YEAR }).result.years;
  if (!first) throw new Error('The example has no years');
  const element = (
    <YearByYearLedger
      plan={plan}
      years={[{ ...first, ...year }]}
      figures={[{ ...yearDisplayFigures(plan, first), ...figures }]}
      adj={(_, amount) => amount / 2}
      dollars="today"
      dollarLabel="2026 $"
      hasLayeredSpending
      hasAmt
      hasCarryforward
    />
  );
  render(<RouterProvider router={createMemoryRouter([{ path: '*', element }])} />);
  const table = (await page.getByRole('table').findElement()) as HTMLTableElement;
  const [heads, line] = table.rows;
  const column = (head: string) =>
    [...(heads?.cells ?? [])].findIndex(({ firstChild }) => firstChild?.textContent === head);
  return {
    cell: (head: string) => line?.cells[column(head)]?.textContent,
    isBad: line?.dataset['bad'] === 'true',
  };
}

const person = (personId: string, alive: boolean) => ({ personId, alive, ageAttained: 70 });
const goals = { funded: 0, partiallyFunded: 0, deferred: 0, skipped: 0 };
const noGoals = { ...goals, fundedAmount: 0, unfundedAmount: 0 };
const someGoals = { ...noGoals, funded: 1, deferred: 2 };

test.each<[head: string, cell: string, year: Partial<YearResult>, figures?: Partial<YearFigures>]>([
  ['Age', '70 / —', { people: [person('a', true), person('b', false)] }],
  ['AMT', '', { amt: 0.4 }],
  ['AMT', '$600', { amt: 1200 }],
  ["Loss carryf'd", '—', { capitalLossCarryforwardRemaining: 0.3 }],
  ['Tax-free gains room', '', {}, { taxFreeGainsRoom: 1.98 }],
  ['Tax-free gains room', '$1,234', {}, { taxFreeGainsRoom: 2469.98 }],
  [
    'Layer miss',
    'Req $1 Upside $3',
    { requiredShortfall: 2, targetShortfall: 0.2 },
    { upsideShortfall: 6 },
  ],
  ['Guardrails', '', { guardrailAction: 'hold', flexibleGoals: noGoals }],
  ['Guardrails', 'cut', { guardrailAction: 'cut', flexibleGoals: noGoals }],
  ['Guardrails', '1F/0P/2D/0S', { guardrailAction: 'hold', flexibleGoals: someGoals }],
  ['Guardrails', 'raise · 1F/0P/2D/0S', { guardrailAction: 'raise', flexibleGoals: someGoals }],
])('%s shows "%s"', async (head, shown, year, figures) => {
  const { cell } = await cellsOf(year, figures);
  expect(cell(head)).toBe(shown);
});

test('marks a year with a premium credit, also where it has no room for gains', async () => {
  const { cell } = await cellsOf(
    {},
    {
      taxFreeGainsRoom: null,
      premiumTaxCreditYear: true,
      premiumTaxCreditOnProjectedIncomeTax: true,
    },
  );
  expect(cell('Tax-free gains room')).toMatch(
    /^†This year has an ACA premium credit\..*the 2026 brackets are not published yet\.$/,
  );
});

test('marks a year as short from half a cent on', async () => {
  expect((await cellsOf({ shortfall: 0.004 })).isBad).toBe(false);
  expect((await cellsOf({ shortfall: 0.006 })).isBad).toBe(true);
});

test('what a year ends with stays in sight and covers nothing of itself', async () => {
  await cellsOf({ netWorth: 98_765_432_109 });
  const table = (await page.getByRole('table').findElement()) as HTMLTableElement;
  const region = table.parentElement?.getBoundingClientRect();
  expect(table.offsetWidth).toBeGreaterThan(region?.width ?? 0);
  for (const { cells } of table.rows) {
    const [investable, netWorth, flow] = [...cells].slice(-3).map((c) => c.getBoundingClientRect());
    expect(flow?.right).toBeCloseTo(region?.right ?? 0, 0);
    expect(netWorth?.right).toBeCloseTo(flow?.left ?? 0, 0);
    expect(investable?.right).toBeCloseTo(netWorth?.left ?? 0, 0);
  }
});

test('no column of an open cash flow covers another', async () => {
  await cellsOf({});
  await page.getByRole('button', { name: 'View cash flow for 2026' }).click();
  const lines = page.getByRole('table', { name: /^Cash-flow lines for 2026/ });
  const [heads] = ((await lines.findElement()) as HTMLTableElement).rows;
  const places = [...(heads?.cells ?? [])].map((cell) => cell.getBoundingClientRect());
  places.slice(1).forEach(({ left }, index) => {
    expect(left).toBeCloseTo(places[index]?.right ?? 0, 0);
  });
});
