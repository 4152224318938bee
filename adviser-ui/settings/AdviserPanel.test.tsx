/*
 * Runs the panel for advisers in a browser page, next to the display of who is working, to see
 * that both follow the same state. `open` builds a small adviser API in memory and a library whose
 * directory names one person, then renders both components. The tests enter, choose and correct
 * advisers through the page and check the pressed button, the displayed name and the state that
 * the API holds.
 */
import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answer, refuse } from '#archive-parser/records/answers.ts';
import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import type { AdviserApi } from '#window-bridge/adviserApi.ts';
import { dispatchLibraryUpdated } from '../library/libraryUpdated.ts';
import { WhoIsWorking } from '../shell/WhoIsWorking.tsx';
import { AdviserPanel } from './AdviserPanel.tsx';

/**
 * The firm names her, but the computer does not know her until she is saved there.
 */
const CAT = { accountId: 'cat', displayName: 'Cat', active: true };

/**
 * Opens the panel on a computer that knows these advisers. The last one is working. The firm's
 * directory names only Cat.
 */
function open(...known: AdvisorIdentity[]) {
  let acting = known.at(-1) ?? null;
  // Copies the list, so that an answer already given does not change when `known` is edited later.
  const state = () => answer({ acting, known: [...known], libraryKind: 'firm' as const });
  const adviser: AdviserApi = {
    getState: async () => state(),
    actAs: async (id) => {
      // An id that nobody has leaves no one working, which a test below uses to clear the name.
      acting = known.find(({ accountId }) => accountId === id) ?? null;
      return state();
    },
    saveIdentity: async ({ accountId, displayName, email }) => {
      // A new person gets the name as id, so Ben becomes 'Ben'. A given id is kept.
      const added = { accountId: accountId ?? displayName, displayName, email };
      const place = known.findIndex((one) => one.accountId === accountId);
      // An unknown id gives -1, so the entry is put at the end and nothing is removed. A known one
      // is replaced where it stands.
      known.splice(place === -1 ? known.length : place, 1, added);
      // The first person saved on an empty computer starts working at once. Somebody added later
      // does not take over.
      acting ??= added;
      return state();
    },
  };
  const library = {
    getOpenStatus: async () => ({ ok: true }),
    getRecordGovernanceSettings: async () => answer({ advisorIdentities: [CAT] }),
  };
  // Set before rendering, so that the components find the library when they first ask for it.
  vi.stubGlobal('desktop', { library });
  render(
    <MemoryRouter>
      <WhoIsWorking adviser={adviser} />
      <AdviserPanel adviser={adviser} />
    </MemoryRouter>,
  );
  // The components hold this same object, so a test can replace or watch its methods after
  // rendering.
  return adviser;
}

const choice = (name: string | RegExp) => page.getByRole('button', { name });
const named = page.getByTitle(/^Who is working/);

test('whoever is entered can take over, and should be named by the firm', async () => {
  open({ accountId: 'ann', displayName: 'Ann', email: 'ann@firm.example' });
  await expect.element(choice('Ann, ann@firm.example')).toHaveAttribute('aria-pressed', 'true');
  await expect.element(named).toHaveTextContent('Ann');
  await expect.element(choice('Add adviser')).toBeDisabled();
  await page.getByLabelText('Name').fill('Ben');
  await page.getByLabelText('E-mail').fill('ben@firm.example');
  // The focus is still in the e-mail field, so this submits the form by the keyboard instead of
  // the button.
  await userEvent.keyboard('{Enter}');
  await expect.element(choice('Ben, ben@firm.example')).toHaveAttribute('aria-pressed', 'false');
  await expect.element(page.getByLabelText('Name')).toHaveValue('');
  await expect.element(page.getByLabelText('E-mail')).toHaveValue('');
  // Adding Ben does not make him the one working; Ann stays until he is chosen below.
  await expect.element(named).toHaveTextContent('Ann');
  await expect
    .element(page.getByRole('link', { name: 'Open the directory' }))
    .toHaveAttribute('href', '/settings#governance');
  await userEvent.click(choice('Ben, ben@firm.example'));
  await expect.element(choice('Ben, ben@firm.example')).toHaveAttribute('aria-pressed', 'true');
  await expect.element(named).toHaveTextContent('Ben');
});

test('names nobody any more once the firm has left this computer', async () => {
  const adviser = open({ accountId: 'ann', displayName: 'Ann', email: 'ann@firm.example' });
  await expect.element(named).toHaveTextContent('Ann');
  // This bypasses the panel, so the page learns of it only through the event that follows.
  await adviser.actAs('nobody');
  dispatchLibraryUpdated();
  await expect.element(named).not.toBeInTheDocument();
});

test('says that nothing was stored, and keeps what was entered', async () => {
  const adviser = open();
  // Replaces the method after rendering; the refusal then comes when the button is clicked.
  Object.assign(adviser, { saveIdentity: async () => refuse('storage_error') });
  await page.getByLabelText('Name').fill('Ben');
  await page.getByLabelText('E-mail').fill('ben@firm.example');
  await userEvent.click(choice('Add adviser'));
  await expect.element(page.getByText(/could not be read or stored/)).toBeVisible();
  await expect.element(page.getByLabelText('Name')).toHaveValue('Ben');
});

test('somebody whom the firm names stays the same person at another computer', async () => {
  const adviser = open();
  const saveIdentity = vi.spyOn(adviser, 'saveIdentity');
  // Choosing a person from the directory fills in the name, and only the e-mail is left to enter.
  await userEvent.click(choice(/^Cat, Named by/));
  await expect.element(page.getByLabelText('Name', { exact: true })).toHaveValue('Cat');
  await page.getByLabelText('E-mail').fill('cat@firm.example');
  await userEvent.click(choice('Add adviser'));
  // She is pressed without another click, because nobody was working before. Waiting for this also
  // means that the page is up to date for the checks below, which do not wait.
  await expect.element(choice('Cat, cat@firm.example')).toHaveAttribute('aria-pressed', 'true');
  expect(saveIdentity).toHaveBeenCalledWith(expect.objectContaining({ accountId: 'cat' }));
  expect(choice(/^Cat, Named by/).query()).toBeNull();
  expect(page.getByText(/has been added/).query()).toBeNull();
});

test('a mistyped e-mail is corrected without making a second person', async () => {
  const adviser = open({ accountId: 'ann', displayName: 'Ann', email: 'ann@frim.example' });
  await userEvent.click(choice('Correct Ann'));
  await page.getByLabelText('Name').fill('Ann Lee');
  await page.getByLabelText('E-mail').fill('ann@firm.example');
  await userEvent.click(choice('Save changes'));
  // The form is back to adding, with empty fields. Waiting for that ensures that the change is
  // stored before the state is read.
  await expect.element(choice('Add adviser')).toBeDisabled();
  // The lists must be equally long to match, so this also proves that no second entry was made and
  // that the id stayed 'ann'.
  expect(await adviser.getState()).toMatchObject({
    value: { known: [{ accountId: 'ann', displayName: 'Ann Lee', email: 'ann@firm.example' }] },
  });
});
