import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { TreasuryPricesAnswer } from '#window-bridge/desktopApi.ts';
import { render } from '../../kit/renderForTest.tsx';
import { STORAGE_KEYS } from '../../plans/localStore.ts';
import {
  fetchFedInvestTips,
  importFedInvestCsv,
  nearestTipsForYear,
  parseFedInvestCsv,
  readFedInvestCache,
} from './fedInvest.ts';
import { LivePricesCard } from './LivePricesCard.tsx';
import { latestPriceDateIso } from './priceDay.ts';

beforeEach(() => localStorage.clear());
afterEach(() => vi.unstubAllGlobals());

const CSV = [
  'CUSIP,SECURITY TYPE,RATE,MATURITY DATE,CALL DATE,BUY,SELL,END OF DAY',
  '912810FH6,TIPS,0.03875,04/15/2032,,0,0,104.25',
  '"91282CCM1","TIPS","0.00125","04/15/2030","","","","98.5"',
  '912828XX1,NOTE,0.02,04/15/2031,,0,0,99',
].join('\r\n');

/** Stubs a desktop process that returns this answer from the Treasury. */
function desktopThatHears(answer: TreasuryPricesAnswer) {
  const fetchTreasuryPrices = vi.fn(async (_priceDateIso: string) => answer);
  vi.stubGlobal('desktop', { fetchTreasuryPrices });
  return fetchTreasuryPrices;
}

test('reads the inflation-protected bonds of a price file, by maturity', () => {
  expect(parseFedInvestCsv(CSV)).toEqual([
    { cusip: '91282CCM1', ratePct: 0.125, maturityIso: '2030-04-15', endOfDayPrice: 98.5 },
    { cusip: '912810FH6', ratePct: 3.875, maturityIso: '2032-04-15', endOfDayPrice: 104.25 },
  ]);
  expect(parseFedInvestCsv('A,TIPS,,04/15/2030,,,,98.5')).toMatchObject([{ ratePct: 0 }]);
});

test.each([
  'A,TIPS,0.01,04/15/2030,,,98.5',
  ',TIPS,0.01,04/15/2030,,,,98.5',
  'A,TIPS,0.01,02/30/2030,,,,98.5',
  'A,TIPS,0.01,2030-04-15,,,,98.5',
  'A,TIPS,1%,04/15/2030,,,,98.5',
  'A,TIPS,0.01,04/15/2030,,,,',
])('passes over the line %s', (line) => {
  expect(parseFedInvestCsv(line)).toEqual([]);
});

test('a rung is matched by the nearest bond, of two the earlier', () => {
  const tips = parseFedInvestCsv(CSV);
  const years = [2028, 2029, 2031, 2033, 2034];
  expect(years.map((year) => nearestTipsForYear(tips, year)?.maturityIso.slice(0, 4))).toEqual([
    undefined,
    '2030',
    '2030',
    '2032',
    undefined,
  ]);
});

test.each([
  ['a Friday', [2026, 3, 6], '2026-03-05'],
  ['a Monday', [2026, 3, 9], '2026-03-06'],
  ["the day after Presidents' Day", [2026, 2, 17], '2026-02-13'],
  ['the Monday after a Fourth of July on a Saturday', [2026, 7, 6], '2026-07-02'],
  ['the Tuesday after a Juneteenth on a Sunday', [2022, 6, 21], '2022-06-17'],
  ['the day after Thanksgiving', [2026, 11, 27], '2026-11-25'],
] as const)('on %s, the latest prices are of the last business day', (_, today, latest) => {
  const [year, month, day] = today;
  expect(latestPriceDateIso(new Date(year, month - 1, day, 23))).toBe(latest);
});

test('asks the Treasury once a day, whatever was imported', async () => {
  const now = new Date(2026, 2, 6, 12);
  importFedInvestCsv(CSV);
  const fetchPrices = desktopThatHears({ ok: true, csv: CSV });
  const snapshot = await fetchFedInvestTips(now);
  expect(fetchPrices.mock.calls).toEqual([['2026-03-05']]);
  expect(snapshot).toMatchObject({ source: 'fetch', priceDateIso: '2026-03-05' });
  expect(await fetchFedInvestTips(now)).toEqual(snapshot);
  expect(fetchPrices).toHaveBeenCalledOnce();
  await fetchFedInvestTips(new Date(2026, 2, 9));
  expect(fetchPrices).toHaveBeenCalledTimes(2);
});

test.each<[TreasuryPricesAnswer, string]>([
  [{ ok: false, reason: 'unreachable' }, 'Could not reach'],
  [{ ok: false, reason: 'refused', status: 503 }, 'answered 503; try again later.'],
  [{ ok: true, csv: '' }, 'returned no TIPS rows'],
])('after the answer %j, the prices of before stay', async (answer, message) => {
  const before = importFedInvestCsv(CSV);
  desktopThatHears(answer);
  await expect(fetchFedInvestTips()).rejects.toThrow(message);
  expect(readFedInvestCache()).toEqual(before);
});

test.each([
  { priceDateIso: undefined },
  { priceDateIso: '2026-03-05' },
  { source: 'fetch' },
  { source: 'other' },
  { fetchedAtIso: '2026-02-30T00:00:00Z' },
  { fetchedAtIso: '2026-02-03T24:00:00Z' },
  { tips: [] },
  { tips: [{ cusip: 'A', ratePct: 1, maturityIso: '2030-04-15', endOfDayPrice: 0 }] },
])('takes stored prices with %j for none', (changes) => {
  const stored = { ...importFedInvestCsv(CSV), fetchedAtIso: '2026-02-03T00:00:00Z' };
  const store = (value: unknown) =>
    localStorage.setItem(STORAGE_KEYS.fedInvestCache, JSON.stringify(value));
  store(stored);
  expect(readFedInvestCache()).toEqual(stored);
  store({ ...stored, ...changes });
  expect(readFedInvestCache()).toBeNull();
});

const ladder = {
  id: 'ladder',
  name: 'Ladder',
  purpose: 'floor',
  startYear: 2020,
  endYear: 2028,
  annualRealAmount: 1,
} as const;
const overlapping = [ladder, { ...ladder, startYear: 2028, endYear: 2030 }];
const table = () => page.getByRole('table', { name: 'Nearest real TIPS per rung' });
const fetchButton = () => page.getByRole('button', { name: /^Fetch/ });
const importButton = () => page.getByRole('button', { name: 'Import securityprice.csv' });

async function importFile(content: string) {
  await expect.element(importButton()).toBeVisible();
  // The hidden file input that the button opens.
  const chooser = document.querySelector('input[type="file"]');
  if (chooser) await userEvent.upload(chooser, new File([content], 'securityprice.csv'));
}

test('shows the bond for each rung once the Treasury has answered', async () => {
  desktopThatHears({ ok: true, csv: CSV });
  render(<LivePricesCard ladders={overlapping} startYear={2026} />);
  await userEvent.click(fetchButton());
  await expect.element(table()).toBeVisible();
  const rows = table().getByRole('row').elements();
  expect(rows.slice(1).map(({ textContent }) => textContent)).toEqual([
    '2027(none matures nearby)',
    '2028(none matures nearby)',
    '202991282CCM10.125%2030-04-1598.50',
    '203091282CCM10.125%2030-04-1598.50',
  ]);
  await expect.element(fetchButton()).not.toBeInTheDocument();
  await expect.element(importButton()).not.toBeInTheDocument();
});

test('offers the way by file where the Treasury cannot be reached', async () => {
  desktopThatHears({ ok: false, reason: 'unreachable' });
  render(<LivePricesCard ladders={overlapping} startYear={2026} />);
  await userEvent.click(fetchButton());
  const alert = page.getByRole('alert');
  await expect.element(alert).toMatchTextContent(/^Could not reach .* Your plan still works/);
  await importFile('no prices');
  await expect.element(alert).toMatchTextContent("That file doesn't look like");
  await importFile(CSV);
  await expect.element(page.getByText(/^2 TIPS from an imported file/)).toBeVisible();
  await expect.element(alert).not.toBeInTheDocument();
  await expect.element(fetchButton()).toBeVisible();
});

test('asks for a file in a plain browser, which cannot ask the Treasury', async () => {
  render(<LivePricesCard ladders={overlapping} startYear={2026} />);
  await expect.element(page.getByText(/can only be imported from a file/)).toBeVisible();
  await expect.element(fetchButton()).not.toBeInTheDocument();
  await importFile(CSV);
  await expect.element(table()).toBeVisible();
});
