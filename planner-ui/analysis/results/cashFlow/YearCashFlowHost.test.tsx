/*
 * Runs the cash-flow dialog in a browser page behind an in-memory router and checks it from
 * outside: the address, what the dialog shows, the focus and the exported file. openResults
 * renders Results, which projects an example plan and hosts YearCashFlowHost, and returns the
 * router with a function that reads the current query. Tests open a year either by starting at an
 * address that names it or by pressing View flow. The expected names and amounts come from the
 * example plans, so a change to those plans can change them.
 */
import { useState } from 'react';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import { UTF8_BYTE_ORDER_MARK } from '#report-model/csv.ts';
import { exampleOf } from '../../../examples/testing/exampleOf.ts';
import { render } from '../../../kit/renderForTest.tsx';
import { useOpenCashFlow, YearCashFlowHost } from './YearCashFlowHost.tsx';

interface ResultsProps {
  readonly example: string;
  readonly captureAnnualCashFlow: boolean;
}

/** Stands in for the results page. One of today's dollars is worth two nominal ones. */
function Results({ example, captureAnnualCashFlow }: ResultsProps) {
  // The initializer runs once per mount, so plan and years stay the same objects across renders
  // and the projection is not repeated when the dollar mode changes.
  const [{ plan, years }] = useState(() => {
    const plan = exampleOf(example);
    const options = { startYear: EXAMPLE_FIXED_YEAR, captureAnnualCashFlow };
    return { plan, years: projectPlan(plan, options).result.years };
  });
  // This state outlives navigation, because the route '*' matches every path and keeps Results
  // mounted.
  const [dollarMode, setDollarMode] = useState<'today' | 'nominal'>('today');
  const openCashFlow = useOpenCashFlow();
  return (
    <>
      <button type="button" onClick={() => setDollarMode('nominal')}>
        Nominal $
      </button>
      <button type="button" onClick={() => openCashFlow(2050)}>
        View flow
      </button>
      <YearCashFlowHost
        plan={plan}
        years={years}
        displayAmount={(_, amount) => (dollarMode === 'today' ? amount / 2 : amount)}
        dollarMode={dollarMode}
      />
    </>
  );
}

/**
 * The router starts at the last of its initial entries, the results address. '/before' lies one
 * step behind it, which lets a test tell a replaced entry from an added one.
 */
function openResults(search = '', { example = 'example-couple', isCaptured = true } = {}) {
  const element = <Results example={example} captureAnnualCashFlow={isCaptured} />;
  const router = createMemoryRouter([{ path: '*', element }], {
    initialEntries: ['/before', `/results${search}`],
  });
  render(<RouterProvider router={router} />);
  return { router, search: () => router.state.location.search };
}

/**
 * Locators look up their element anew at each use, so the tests can share them before anything is
 * rendered.
 */
const dialog = page.getByRole('dialog');
const button = (name: string) => page.getByRole('button', { name, exact: true });
const press = (name: string) => userEvent.click(button(name));
const chart = (name: RegExp) => dialog.getByRole('region', { name });
/**
 * Finds the term that contains the label and reads the text of the element after it. It reads at
 * once, without retrying, so a test first waits for something in the dialog.
 */
const figure = (label: string) =>
  dialog.getByRole('term').filter({ hasText: label }).element().nextElementSibling?.textContent;

beforeEach(async () => {
  await page.viewport(1280, 900);
});

test('shows the year and the view that the address names', async () => {
  // The leading zero is accepted: 02026 is read as 2026, and the address is left as written.
  const { search } = openResults('?flowYear=02026&flowView=transfers&other=1');
  await expect.element(dialog).toHaveAccessibleName('2026 cash flow');
  await expect.element(button('Transfers')).toHaveAttribute('aria-pressed', 'true');
  await expect.element(chart(/^Transfers for 2026\. Debits \$/)).toBeVisible();
  expect(search()).toBe('?flowYear=02026&flowView=transfers&other=1');
});

// A view without a year is dropped, as is a year that the projection lacks. An unknown view beside
// a valid year becomes cash. Other parameters, such as other=1, stay.
test.each([
  ['?flowView=transfers&other=1', '?other=1'],
  ['?flowYear=1999', ''],
  ['?flowYear=2050&flowView=chart', '?flowYear=2050&flowView=cash'],
])('corrects the address %s without a step to go back to', async (wrong, right) => {
  const { router, search } = openResults(wrong);
  await expect.poll(search).toBe(right);
  // Had the correction added an entry, one step back would end at the wrong address on the results
  // page instead of '/before'.
  await router.navigate(-1);
  await expect.poll(() => router.state.location.pathname).toBe('/before');
});

test('opens a year in one step, which going back undoes with all that was chosen since', async () => {
  const { router, search } = openResults('?other=1');
  await press('View flow');
  expect(search()).toBe('?other=1&flowYear=2050&flowView=cash');
  await press('Show all');
  await expect.element(button('Show all')).not.toBeInTheDocument();
  await press('Transfers');
  // Changing the view replaces the entry that opening added, so the single step back below returns
  // to the page as it was before the dialog.
  expect(search()).toBe('?other=1&flowYear=2050&flowView=transfers');
  await press('Cash flow');
  await expect.element(chart(/^Cash flow for 2050/)).toBeVisible();
  // The choice to show all lines outlasts the change from one view to the other.
  await expect.element(button('Show all')).not.toBeInTheDocument();

  await router.navigate(-1);
  await expect.element(dialog).not.toBeInTheDocument();
  expect(search()).toBe('?other=1');
  await press('View flow');
  // Closing forgot that choice, so the same year opens with its small lines grouped again.
  await expect.element(button('Show all')).toBeVisible();
  await press('Close dialog');
  await expect.element(dialog).not.toBeInTheDocument();
  expect(search()).toBe('?other=1');
});

test('can be used with the keyboard alone', async () => {
  const { search } = openResults();
  await expect.element(button('View flow')).toBeVisible();
  // The first Tab stop is Nominal $, the second View flow.
  await userEvent.keyboard('{Tab}{Tab}{Enter}');
  await expect.element(dialog).toHaveFocus();
  // The counts of Tab follow the order of the dialog's controls: four from the dialog itself to
  // Transfers, one back to the cash-flow button, and two from there to Show all. A control added
  // among them changes these counts.
  await userEvent.keyboard('{Tab}{Tab}{Tab}{Tab}{Enter}');
  await expect.element(chart(/^Transfers for 2050/)).toBeVisible();
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Enter}');
  await expect.element(button('Show all')).toBeVisible();
  await userEvent.keyboard('{Tab}{Tab}{Enter}');
  await expect.element(button('Show all')).not.toBeInTheDocument();
  // The button is gone, and Tab goes on from where it was.
  await userEvent.keyboard('{Tab}');
  await expect
    .element(dialog.getByRole('region', { name: 'Cash-flow lines for 2050' }))
    .toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(button('View flow')).toHaveFocus();
  expect(search()).toBe('');
});

test('tells every figure in the dollars of the page, and the file in those of the year', async () => {
  const files: Blob[] = [];
  // push returns the new length, so the addresses are blob:1 and blob:2, while the files are kept
  // for reading later.
  vi.spyOn(URL, 'createObjectURL').mockImplementation((file) => `blob:${files.push(file as Blob)}`);
  // Keeps the browser from downloading, yet records the links on which click was called, so that
  // their file names can be checked.
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {});
  const { router } = openResults('?flowYear=2026');
  await expect.element(dialog.getByText("Amounts in today's dollars")).toBeVisible();
  expect(figure('Source total')).toBe('$112,500');
  await expect.element(chart(/Source total \$112,500\. Funded uses \$112,500/)).toBeVisible();
  const wages = dialog.getByRole('row', { name: /^Alex · Wages/ });
  await expect.element(wages.getByText('$70,000')).toBeVisible();
  await press('Download detail CSV');

  // Leaves the dialog to reach the page's own dollar button. The mode then holds when the year is
  // opened again.
  await router.navigate('/results');
  await press('Nominal $');
  await router.navigate('/results?flowYear=2026');
  await expect.element(dialog.getByText('Amounts in nominal dollars')).toBeVisible();
  // Twice the $112,500 above, since an amount in today's dollars is half the nominal one here.
  expect(figure('Source total')).toBe('$225,000');
  await expect.element(wages.getByText('$140,000')).toBeVisible();
  await press('Download detail CSV');

  expect(click.mock.instances).toMatchObject([
    { download: '2026-cash-flow-detail.csv' },
    { download: '2026-cash-flow-detail.csv' },
  ]);
  // Both files must be equal byte for byte, which shows that the dollar mode of the page has no
  // part in them.
  const [first, second] = await Promise.all(files.map((file) => file.bytes()));
  expect(second).toEqual(first);
  // A TextDecoder drops a leading byte order mark by default. ignoreBOM keeps it in the text, so
  // that the next check can see it.
  const text = new TextDecoder('utf-8', { ignoreBOM: true }).decode(first);
  expect(text.startsWith(`${UTF8_BYTE_ORDER_MARK}year,view,kind`)).toBe(true);
  expect(text).toContain(',Alex · Wages,140000,');
  vi.restoreAllMocks();
});

test('marks what could not be paid for', async () => {
  const { router } = openResults('?flowYear=2042', { example: 'survivor-years' });
  await expect.element(dialog).toBeVisible();
  expect(figure('Shortfall')).toMatch(/^\$[\d,]+ Shortfall$/);
  await expect.element(dialog.getByRole('listitem').filter({ hasText: 'Unfunded' })).toBeVisible();
  // A view without lines still shows its legend, whose one entry here is Transfer.
  await router.navigate('/results?flowYear=2043&flowView=transfers');
  await expect.element(dialog.getByText('No lines to graph in this view.')).toBeVisible();
  await expect.element(dialog.getByRole('listitem')).toHaveTextContent('Transfer');
});

test('draws a source of nothing among the sources', async () => {
  openResults('?flowYear=2030', { example: 'bracket-fill-roth' });
  await expect.element(dialog).toBeVisible();
  // The page holds a second, hidden set of nodes with the same data-node values. The selector
  // takes the drawn ones, inside the surface of recharts, and matches by the start of the id.
  const leftOf = (node: string) =>
    document
      .querySelector(`.recharts-surface [data-node^="${node}"] > rect`)
      ?.getBoundingClientRect().left;
  expect(leftOf('source:requiredMinimumDistribution')).toBeLessThan(leftOf('householdCash') ?? 0);
});

test('says why a year has no cash flow to show', async () => {
  // Without a captured ledger the dialog still opens and offers the file, but it has no views to
  // choose between.
  openResults('?flowYear=2030', { isCaptured: false });
  await expect
    .element(
      dialog.getByText(
        'Cash-flow detail is not available for this year, so the chart is omitted. The projection did not capture a cash-flow ledger for this year.',
      ),
    )
    .toBeVisible();
  await expect.element(button('Download detail CSV')).toBeVisible();
  await expect.element(button('Transfers')).not.toBeInTheDocument();
});

test('saves the file where the person says, and tells so', async () => {
  // The returned name differs from the suggested one, so the message proves that the dialog shows
  // the name it got back.
  const exportDataFile = vi.fn(async () => ({ ok: true, name: 'flow.csv' }));
  vi.stubGlobal('desktop', { exportDataFile });
  openResults('?flowYear=2030');
  await press('Download detail CSV');
  await expect.element(dialog.getByText('Saved as flow.csv.')).toBeVisible();
  expect(exportDataFile).toHaveBeenCalledWith(
    expect.stringContaining('2030,reconciliation,summary'),
    expect.objectContaining({ suggestedName: '2030-cash-flow-detail.csv' }),
  );
  vi.unstubAllGlobals();
});
