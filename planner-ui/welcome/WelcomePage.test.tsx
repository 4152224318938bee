import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from '../kit/renderForTest.tsx';
import { WelcomePage } from './WelcomePage.tsx';

const alex = { schemaVersion: 7, id: 'plan-1', name: 'Alex and Jordan' };
const zoe = { schemaVersion: 6, id: 'plan-2', name: 'Zoë' };

const fileOf = (name: string, content: unknown) => new File([JSON.stringify(content)], name);

beforeEach(() => render(<WelcomePage appVersion="0.10.0" desktop={null} />));

test('tells which plans a chosen file holds', async () => {
  const backup = { kind: 'corvanta.v2.backup', backupVersion: 1, plans: [alex, zoe] };
  await page.getByLabelText('Plan file').upload(fileOf('plans.json', backup));
  await expect.element(page.getByText('“plans.json” holds 2 plans.')).toBeVisible();
  await expect.element(page.getByRole('row', { name: 'Alex and Jordan 7' })).toBeVisible();
  await expect.element(page.getByRole('row', { name: 'Zoë 6' })).toBeVisible();
});

test('tells what is wrong with a file, and opens the next one', async () => {
  const input = page.getByLabelText('Plan file');
  await input.upload(fileOf('mended.json', { plan: { ...alex, id: '', name: '' } }));
  await expect.element(page.getByText(/“mended.json” could not be opened/)).toBeVisible();
  await expect.element(page.getByRole('listitem')).toHaveLength(2);
  await input.upload(fileOf('mended.json', { plan: alex }));
  await expect.element(page.getByText('“mended.json” holds one plan.')).toBeVisible();
});

test('opens a file that is dropped on it', async () => {
  const dataTransfer = new DataTransfer();
  dataTransfer.items.add(fileOf('zoe.json', zoe));
  const drop = new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true });
  const card = await page.getByRole('region', { name: 'Open a plan' }).findElement();
  card.dispatchEvent(drop);
  await expect.element(page.getByText('“zoe.json” holds one plan.')).toBeVisible();
  // Else the browser would leave the planner to show the file itself.
  expect(drop.defaultPrevented).toBe(true);
});
