import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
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

test('every text grows with the chosen size', async () => {
  await open();
  tell({ ...content, sequence: 6, fontScale: 175 });
  await expect.element(title).toHaveStyle({ fontSize: `${30 * 1.75}px` });
  await expect.element(page.getByText('Baseline').first()).toHaveStyle({ fontSize: '26.25px' });
  await expect
    .element(page.getByText(samplePayload.freshness))
    .toHaveStyle({ fontSize: `${13 * 1.75}px` });
});

test('the map names its items and no amounts', async () => {
  const [person, account] = samplePayload.householdMap?.nodes ?? [];
  if (!person || !account) throw new Error('The sample has two nodes');
  await open();
  const map = { width: 500, height: 100, edges: [], nodes: [person, account, account] };
  tell({ ...content, sequence: 6, payload: { ...samplePayload, householdMap: map } });
  const list = page.getByRole('table', { name: 'Text list of this map' });
  await expect
    .element(list.getByRole('row', { name: /^Alex Person/ }))
    .toHaveTextContent('AlexPerson—owns Alex’s rollover IRAcomplete');
  expect(list.getByRole('row', { name: /hidden/ }).elements()).toHaveLength(2);
  expect(page.getByText('•••').elements()).toHaveLength(2);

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
