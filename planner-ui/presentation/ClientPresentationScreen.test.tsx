import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { ClientPresentationState } from '#window-bridge/presentationApi.ts';
import { samplePayload } from '#window-bridge/testing/samplePayload.ts';
import { render } from '../kit/renderForTest.tsx';
import { applyTheme } from '../shell/theme.ts';
import { ClientPresentationScreen } from './ClientPresentationScreen.tsx';

let tell: (state: ClientPresentationState) => void;
let isListening = false;
const presentation = {
  onState: (listener: typeof tell) => {
    tell = listener;
    isListening = true;
    return () => {
      isListening = false;
    };
  },
  ready: async () => tell({ kind: 'blank', sequence: 4, fontScale: 100 }),
};
const content = { kind: 'content', fontScale: 100, payload: samplePayload } as const;

beforeEach(() => page.viewport(1600, 900));
afterEach(() => {
  render(null);
  document.documentElement.style.removeProperty('--text-scale');
  localStorage.clear();
  applyTheme('system');
});

async function open(): Promise<void> {
  render(<ClientPresentationScreen presentation={presentation} />);
  await expect.poll(() => isListening).toBe(true);
}

const privacy = page.getByRole('main', { name: 'Presentation privacy screen' });
const title = page.getByRole('heading', { name: samplePayload.scenarioLabel });

test('shows the newest state, and at first and when blanked only the name of the product', async () => {
  await open();
  await expect.element(privacy).toHaveTextContent('Corvanta');
  tell({ ...content, sequence: 4 });
  tell({ ...content, sequence: 6 });
  await expect.element(title).toBeVisible();
  tell({ kind: 'blank', sequence: 5, fontScale: 100 });
  await expect.element(page.getByText('−$370,000')).toBeVisible();
  tell({ kind: 'blank', sequence: 7, fontScale: 100 });
  await expect.element(privacy).toBeVisible();
  expect(title.query()).toBeNull();
});

test('every text is a share of the display’s height, and grows with the chosen size', async () => {
  await open();
  tell({ ...content, sequence: 6, fontScale: 175 });
  const sizeOf = (share: number) => ({ fontSize: `${Number((share * 9 * 1.75).toFixed(3))}px` });
  await expect.element(title).toHaveStyle(sizeOf(6.6));
  await expect.element(page.getByText('Baseline').first()).toHaveStyle(sizeOf(2.4));
  await expect.element(page.getByText(samplePayload.freshness)).toHaveStyle(sizeOf(2));
});

test('no figure is wider than the display, however large text and amounts are', async () => {
  const figures = { baseline: '$123,456,789', proposal: '$123,456,789', change: '−$23,456,789' };
  const [year] = samplePayload.timeline;
  if (!year) throw new Error('The sample has a year');
  const payload = {
    ...samplePayload,
    capacity: [{ label: 'Annual spending capacity', ...figures }],
    timeline: [{ ...year, baselineIncome: '$12,345,678', proposalIncome: '$12,345,678' }],
  };
  await open();
  tell({ ...content, sequence: 6, fontScale: 175, payload });
  await expect.element(title).toBeInTheDocument();
  for (const figure of document.querySelectorAll('dd, td')) {
    const { left, right } = figure.getBoundingClientRect();
    expect(left >= 0 && right <= innerWidth, figure.textContent).toBe(true);
  }
});

test('the milestones need no scrolling, which nobody at the table can do', async () => {
  const year = {
    year: 2026,
    baselineIncome: '$225,000',
    proposalIncome: '$109,053',
    incomeChange: '−$115,947',
    proposalSpending: '$125,692',
  };
  await page.viewport(1600, 1100);
  await open();
  const milestones = page.getByRole('region', { name: 'Income milestones' });
  for (const [sequence, proposalTax] of [[6, '$60,501'] as const, [7, '$0'] as const]) {
    const payload = { ...samplePayload, timeline: [{ ...year, proposalTax }] };
    tell({ ...content, sequence, fontScale: 175, payload });
    await expect.element(milestones.getByText(proposalTax)).toBeInTheDocument();
    const { scrollWidth, clientWidth } = milestones.element();
    expect(scrollWidth, proposalTax).toBe(clientWidth);
  }
});

const openLeaf = () =>
  [...document.querySelectorAll<HTMLElement>('[data-leaf]')].find(
    (leaf) => Math.abs(leaf.getBoundingClientRect().top) < 2,
  )?.dataset['leaf'];

test('one notch of the wheel turns a leaf, and a household finds it again with its next figures', async () => {
  await open();
  tell({ ...content, sequence: 6 });
  await expect.poll(openLeaf).toBe('Household overview');
  await userEvent.wheel(title, { delta: { y: 100 } });
  await expect.poll(openLeaf).toBe('Household map');

  tell({ kind: 'blank', sequence: 7, fontScale: 100 });
  await expect.element(privacy).toBeVisible();
  tell({ ...content, sequence: 8 });
  await expect.poll(openLeaf).toBe('Household map');

  tell({ ...content, sequence: 9, payload: { ...samplePayload, householdName: 'The Lees' } });
  await expect.poll(openLeaf).toBe('Household overview');
});

test('the map names its items and no amounts', async () => {
  const [person, account] = samplePayload.householdMap?.nodes ?? [];
  if (!person || !account) throw new Error('The sample has two nodes');
  await open();
  const edges = [{ path: 'M 1 1', label: 'nowhere' }];
  const map = { width: 500, height: 100, edges, nodes: [person, account, account] };
  tell({ ...content, sequence: 6, payload: { ...samplePayload, householdMap: map } });
  const list = page.getByRole('table', { name: 'Text list of this map' });
  await expect
    .element(list.getByRole('row', { name: /^Alex Person/ }))
    .toHaveTextContent('AlexPerson—owns Alex’s rollover IRAcomplete');
  expect(list.getByRole('row', { name: /hidden/ }).elements()).toHaveLength(2);
  expect(page.getByText('•••').elements()).toHaveLength(2);
  expect(page.getByText('nowhere').query()).toBeNull();

  const { householdMap: _, ...withoutMap } = samplePayload;
  tell({ ...content, sequence: 7, payload: withoutMap });
  await expect.poll(() => list.query()).toBeNull();
  expect(page.getByRole('heading', { name: 'Household map' }).query()).toBeNull();
});

test('follows the theme that the adviser chooses', async () => {
  await open();
  localStorage.setItem('corvanta.theme', 'dark');
  dispatchEvent(new StorageEvent('storage', { key: 'corvanta.theme' }));
  expect(document.documentElement).toHaveAttribute('data-theme', 'dark');
});
