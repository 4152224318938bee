import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { getExampleById } from '../examples/examplePlans.ts';
import { render } from '../kit/renderForTest.tsx';
import { WelcomePage } from './WelcomePage.tsx';

const alex = getExampleById('example-couple')?.build();
const zoe = createEmptyPlan({ name: 'Zoë' });

const fileOf = (name: string, content: unknown) => new File([JSON.stringify(content)], name);

beforeEach(() => render(<WelcomePage appVersion="0.10.0" desktop={null} />));

test('tells whose plans a chosen file holds, with their accounts', async () => {
  const backup = { kind: 'corvanta.v2.backup', backupVersion: 1, plans: [alex, zoe] };
  await page.getByLabelText('Plan file').upload(fileOf('plans.json', backup));
  await expect.element(page.getByText('“plans.json” holds 2 plans.')).toBeVisible();
  await expect.element(page.getByRole('heading', { name: 'Zoë' })).toBeVisible();
  const accounts = page.getByRole('table', { name: `Accounts of ${alex?.name}` });
  await expect.element(accounts.getByRole('row')).toHaveLength(1 + (alex?.accounts.length ?? 0));
});

test('tells what an older plan needed, what is wrong with a file, and opens the next one', async () => {
  const input = page.getByLabelText('Plan file');
  const accounts = alex?.accounts.map((account) =>
    account.type === 'traditional' ? { ...account, name: 'Old IRA', ownerPersonId: null } : account,
  );
  await input.upload(fileOf('old.json', { plan: { ...alex, schemaVersion: 3, accounts } }));
  await expect
    .element(page.getByText(/^Old IRA was stored without an owner/).first())
    .toBeVisible();
  await input.upload(fileOf('mended.json', { plan: { ...zoe, id: '', name: '' } }));
  await expect.element(page.getByText(/“mended.json” could not be opened/)).toBeVisible();
  await expect.element(page.getByRole('listitem')).toHaveLength(2);
  await input.upload(fileOf('mended.json', { plan: zoe }));
  await expect.element(page.getByText('“mended.json” holds one plan.')).toBeVisible();
});

test('leaves nothing of a plan in which two accounts needed the same repair', async () => {
  const input = page.getByLabelText('Plan file');
  const ira = alex?.accounts.find(({ type }) => type === 'traditional');
  const withoutOwner = (name: string) => ({ ...ira, name, ownerPersonId: null });
  const twins = [withoutOwner('Twin'), withoutOwner('Twin')];
  await input.upload(fileOf('twins.json', { ...alex, accounts: twins }));
  await expect.element(page.getByRole('listitem')).toHaveLength(2);
  await input.upload(fileOf('single.json', { ...alex, accounts: [withoutOwner('Single')] }));
  await expect.element(page.getByText(/^Single was stored without an owner/)).toBeVisible();
  await expect.element(page.getByRole('listitem')).toHaveLength(1);
});

test('shows the file that was chosen last, though an earlier one is read more slowly', async () => {
  const input = page.getByLabelText('Plan file');
  const slowText = Promise.withResolvers<string>();
  vi.spyOn(File.prototype, 'text').mockReturnValueOnce(slowText.promise);
  await input.upload(fileOf('slow.json', alex));
  await input.upload(fileOf('quick.json', zoe));
  await expect.element(page.getByText('“quick.json” holds one plan.')).toBeVisible();
  slowText.resolve(JSON.stringify(alex));
  await new Promise((resolve) => setTimeout(resolve, 50));
  await expect.element(page.getByText('“quick.json” holds one plan.')).toBeVisible();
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
