/*
 * Drives the welcome page in a browser and checks what it says about the files it is given. Files
 * reach it in two ways: as the answer of a mocked desktop dialog, through answerDialog and choose,
 * or as drag events sent to the document. A new page is rendered before each test, and the test
 * starts only once that page takes drops. Reading is asynchronous, so most checks wait for the
 * text to appear.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { createEmptyPlan } from '#engine/model/plan.ts';
import type { OpenPlanFileAnswer } from '#window-bridge/desktopApi.ts';
import { getExampleById } from '../examples/examplePlans.ts';
import { render } from '../kit/renderForTest.tsx';
import { WelcomePage } from './WelcomePage.tsx';

const alex = getExampleById('example-couple')?.build();
const zoe = createEmptyPlan({ name: 'Zoë' });

const desktop = {
  openPlanFile: vi.fn<() => Promise<OpenPlanFileAnswer>>(),
  // No file is waiting at the start and no request comes later, so what a test shows comes from
  // the dialog or from a drop.
  getPendingOpenPlanFile: () => Promise.resolve(null),
  onOpenPlanFileRequest: () => () => {},
};

beforeEach(async () => {
  render(<WelcomePage appVersion="0.10.0" desktop={desktop} />);
  // A drop that the page does not take makes the browser leave it, to show the file itself.
  const dropNothing = () =>
    document.body.dispatchEvent(new DragEvent('drop', { bubbles: true, cancelable: true }));
  // dispatchEvent returns false once a listener has prevented the default, which tells that the
  // page is listening. A test that dropped its file earlier would lose it.
  await expect.poll(dropNothing).toBe(false);
});

async function answerDialog(answer: OpenPlanFileAnswer) {
  // Holds for one click only, so it has to be set before the button is pressed.
  desktop.openPlanFile.mockResolvedValueOnce(answer);
  await page.getByRole('button', { name: 'Choose a plan file' }).click();
}

function choose(name: string, content: unknown) {
  const file = { name, path: `/home/ann/${name}`, content: JSON.stringify(content) };
  return answerDialog({ ok: true, file });
}

/** Drags a file over the window, or lets it go there. */
function drag(type: string, name: string, content?: unknown): DragEvent {
  const dataTransfer = new DataTransfer();
  dataTransfer.items.add(new File([JSON.stringify(content)], name));
  const event = new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true });
  document.body.dispatchEvent(event);
  // Returned so that a test can ask whether the page prevented the default.
  return event;
}

test('tells whose plans a chosen file holds, with their accounts', async () => {
  const backup = { kind: 'corvanta.v2.backup', backupVersion: 1, plans: [alex, zoe] };
  await choose('plans.json', backup);
  await expect.element(page.getByText('“plans.json” holds 2 plans.')).toBeVisible();
  await expect.element(page.getByRole('heading', { name: 'Zoë' })).toBeVisible();
  const accounts = page.getByRole('table', { name: `Accounts of ${alex?.name}` });
  // One row for the header, and one for each account.
  await expect.element(accounts.getByRole('row')).toHaveLength(1 + (alex?.accounts.length ?? 0));
});

test('tells what an older plan needed, what is wrong with a file, and opens the next one', async () => {
  // Takes the owner from each traditional account, so that reading the plan has something to
  // repair.
  const accounts = alex?.accounts.map((account) =>
    account.type === 'traditional' ? { ...account, name: 'Old IRA', ownerPersonId: null } : account,
  );
  await choose('old.json', { plan: { ...alex, schemaVersion: 3, accounts } });
  await expect
    .element(page.getByText(/^Old IRA was stored without an owner/).first())
    .toBeVisible();
  await choose('mended.json', { plan: { ...zoe, id: '', name: '' } });
  await expect.element(page.getByText(/“mended.json” could not be opened/)).toBeVisible();
  // One item for the empty id and one for the empty name. The repairs listed for the file before
  // must be gone too.
  await expect.element(page.getByRole('listitem')).toHaveLength(2);
  await choose('mended.json', { plan: zoe });
  await expect.element(page.getByText('“mended.json” holds one plan.')).toBeVisible();
});

test('keeps what it shows where no file is chosen, and says why one cannot be read', async () => {
  await choose('zoe.json', zoe);
  // Closing the dialog is not a failure, so the report on the file before stays.
  await answerDialog({ ok: false, reason: 'canceled' });
  await expect.element(page.getByText('“zoe.json” holds one plan.')).toBeVisible();
  // No file name comes with this answer, so the report speaks of “The file”.
  await answerDialog({ ok: false, reason: 'not_found' });
  await expect.element(page.getByText(/^The file could not be opened. It may be/)).toBeVisible();
});

test('leaves nothing of a plan in which two accounts needed the same repair', async () => {
  const ira = alex?.accounts.find(({ type }) => type === 'traditional');
  // Accounts made with the same name need repairs that read alike. If the text were the key of a
  // list item, the keys would collide, and React might keep or drop items wrongly when the next
  // plan is shown.
  const withoutOwner = (name: string) => ({ ...ira, name, ownerPersonId: null });
  const twins = [withoutOwner('Twin'), withoutOwner('Twin')];
  await choose('twins.json', { ...alex, accounts: twins });
  await expect.element(page.getByRole('listitem')).toHaveLength(2);
  await choose('single.json', { ...alex, accounts: [withoutOwner('Single')] });
  await expect.element(page.getByText(/^Single was stored without an owner/)).toBeVisible();
  await expect.element(page.getByRole('listitem')).toHaveLength(1);
});

test('shows the file that was opened last, though an earlier one is read more slowly', async () => {
  const slowText = Promise.withResolvers<string>();
  // Holds back only the first text that is read, so that “quick.json” is done while “slow.json” is
  // still pending.
  vi.spyOn(File.prototype, 'text').mockReturnValueOnce(slowText.promise);
  drag('drop', 'slow.json', alex);
  drag('drop', 'quick.json', zoe);
  await expect.element(page.getByText('“quick.json” holds one plan.')).toBeVisible();
  slowText.resolve(JSON.stringify(alex));
  // Nothing should change on the page, so there is nothing to wait for. The pause gives a late
  // replacement time to show up.
  await new Promise((resolve) => setTimeout(resolve, 50));
  await expect.element(page.getByText('“quick.json” holds one plan.')).toBeVisible();
});

test('takes a file anywhere on the window, but not behind a dialog', async () => {
  const sign = page.getByText('Drop the file to open it');
  drag('dragover', 'zoe.json');
  await expect.element(sign).toBeVisible();
  drag('dragleave', 'zoe.json');
  await expect.element(sign).not.toBeInTheDocument();
  drag('drop', 'zoe.json', zoe);
  await expect.element(page.getByText('“zoe.json” holds one plan.')).toBeVisible();

  const dialog = document.body.appendChild(document.createElement('dialog'));
  dialog.showModal();
  drag('dragover', 'alex.json');
  // The page ignores this file but must still prevent the default, or the browser would leave the
  // page to show it.
  expect(drag('drop', 'alex.json', alex).defaultPrevented).toBe(true);
  dialog.remove();
  // Time for a wrongly accepted file to be read and shown before the old report is checked.
  await new Promise((resolve) => setTimeout(resolve, 50));
  await expect.element(page.getByText('“zoe.json” holds one plan.')).toBeVisible();
  await expect.element(sign).not.toBeInTheDocument();
});
