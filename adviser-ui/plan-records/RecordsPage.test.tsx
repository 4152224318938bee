/*
 * Runs the whole records page in a browser against a desktop that exists only in memory. `open`
 * builds that desktop from a few defaults, installs it, and renders the page at an address; each
 * test then works the page as a user would and checks what is shown or which library calls were
 * made. A test changes the office by passing records, an acting adviser or its own library
 * functions. Checks that something is absent come after a wait for something present, since they
 * do not wait themselves.
 */
import { MemoryRouter, Route, Routes } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answer, refuse } from '#archive-parser/records/answers.ts';
import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import type { LivePlanRecord } from '#archive-parser/records/planRecords/planRecordTypes.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { RecordsPage } from './RecordsPage.tsx';
import { ANN, shownRecord } from './testing/shownRecord.ts';

const AT = '2026-01-05T10:00:00.000Z';

interface Office {
  /**
   * Null means that nobody is acting yet. It differs from leaving this out, which gives `ANN`,
   * because a default in destructuring replaces only `undefined`.
   */
  readonly acting?: AdvisorIdentity | null;
  readonly records?: readonly LivePlanRecord[];
  /**
   * Spread over the defaults last, so a function given here replaces the default of the same name.
   */
  readonly library?: Partial<LibraryApi>;
}

/** Shows the page at this address, in an office with one client and one plan. */
function open(address: string, { acting = ANN, records = [], library = {} }: Office) {
  // Kept in a variable because `saveIdentity` changes it, and a later `getState` must then report
  // the new adviser.
  let actor = acting;
  const times = { createdAtIso: AT, updatedAtIso: AT };
  const state = async () =>
    answer({ acting: actor, known: actor ? [actor] : [], libraryKind: 'firm' as const });
  // `satisfies` checks the functions given here against the real interfaces, while the cast allows
  // the others to be left out. A page that calls one of those fails with a TypeError, and the test
  // has to supply it.
  const desktop = {
    library: {
      getOpenStatus: async () => ({ ok: true }),
      listPlanRecords: async () => answer(records),
      listClients: async () => [
        { id: 'lee', name: 'Lee', notes: '', tags: [], archived: false, ...times },
      ],
      listPlans: async () => [
        { id: 'plan', clientId: 'lee', name: 'Retire', schemaVersion: 7, ...times },
      ],
      listBaselines: async () => [],
      getRecordGovernanceSettings: async () => answer(null),
      // Refused in all of these tests, as none replaces it, so the page has to work without a host
      // identity.
      getPlanRecordHostIdentity: async () => refuse('storage_error'),
      loadPlanRecord: async (id) => {
        // Finds only the records passed to `open`. The "new-one" of the capture test is not among
        // them, so loading it by id would be refused.
        const record = records.find((one) => one.id === id);
        return record ? answer(record) : refuse('not_found');
      },
      ...library,
    } satisfies Partial<LibraryApi>,
    adviser: {
      getState: state,
      saveIdentity: async ({ displayName, email }) => {
        // Takes the remaining fields from `ANN` and must come before `state()`, which reads
        // `actor` when it is called.
        actor = { ...ANN, displayName, email };
        return state();
      },
    } satisfies Partial<DesktopApi['adviser']>,
  } as unknown as DesktopApi;
  // Has to precede `render`. `RecordsPage` passes only `desktop.adviser` on to its screens, so the
  // library is not reached through the prop.
  vi.stubGlobal('desktop', desktop);
  render(
    <MemoryRouter initialEntries={[address]}>
      <Routes>
        <Route path="/records/:recordId?" element={<RecordsPage desktop={desktop} />} />
      </Routes>
    </MemoryRouter>,
  );
}

/**
 * Exact, because a name otherwise matches as a part: "Approve" would also find a longer button
 * name containing it.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('the list is worked with the keyboard, and a record opened from it', async () => {
  open('/records', {
    records: [shownRecord('second', 'draft'), shownRecord('first', 'withdrawn')],
  });
  // Two records and the header row make 3. Waiting for this count also makes sure that the list
  // has arrived before keys are pressed.
  await expect.element(page.getByRole('grid')).toHaveAttribute('aria-rowcount', '3');
  page.getByRole('grid').element().focus();
  // The first row, "second", is current at the start, so one step down reaches "first".
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.element(page.getByText('Why first')).toBeVisible();
  await expect.element(page.getByText(/could not be parsed/)).toBeVisible();
});

test('a link in a row leads to the record that it names', async () => {
  open('/records', {
    records: [
      { ...shownRecord('second', 'draft'), predecessorRecordId: 'first' },
      shownRecord('first', 'approved'),
    ],
  });
  // The link sits in the row of "second", whose own click handler would open that record if it did
  // not leave handled clicks alone.
  await userEvent.click(page.getByRole('link', { name: '← first' }));
  await expect.element(page.getByText('Why first')).toBeVisible();
});

test('a client that cannot be read is listed by the id, and not offered', async () => {
  const lee = { id: 'lee', name: 'Unreadable client', notes: '', tags: [], archived: false };
  const times = { createdAtIso: AT, updatedAtIso: AT };
  open('/records', {
    records: [shownRecord('first', 'approved')],
    library: { listClients: async () => [{ ...lee, ...times, corrupted: true }] },
  });
  await expect.element(page.getByRole('gridcell', { name: 'lee', exact: true })).toBeVisible();
  await userEvent.click(page.getByLabelText('Client'));
  // Waits until the options are open; before that, the check for the missing name would pass
  // without proving anything.
  await expect.element(page.getByRole('option', { name: 'All clients' })).toBeVisible();
  expect(page.getByText('Unreadable client').query()).toBeNull();
});

test.each([
  ['/records', /No records match/],
  ['/records/new', /this will be the initial approved record/],
])(
  'at %s, a list that is refused says why, and is not taken for an empty one',
  async (address, empty) => {
    open(address, { library: { listPlanRecords: async () => refuse('library_busy_restore') } });
    // The message has to be there first, or the empty-list text could be missing merely because
    // nothing has loaded.
    await expect.element(page.getByText(/^A backup is being restored/)).toBeVisible();
    expect(page.getByText(empty).query()).toBeNull();
  },
);

test('plans are offered in the order of their clients, however they came into the library', async () => {
  const times = { createdAtIso: AT, updatedAtIso: AT };
  const named = (name: string) => ({
    id: name,
    name,
    notes: '',
    tags: [],
    archived: false,
    ...times,
  });
  // Each plan has the same name, so only the client can decide the order.
  const planOf = (clientId: string) => ({
    id: `plan-${clientId}`,
    clientId,
    name: 'Retire',
    schemaVersion: 7,
    ...times,
  });
  open('/records/new', {
    library: {
      listClients: async () => [named('Moss'), named('Abel')],
      listPlans: async () => [planOf('Moss'), planOf('Abel')],
    },
  });
  await userEvent.click(page.getByLabelText('Plan'));
  // A function, so that each poll reads the options afresh.
  const offered = () => page.getByRole('listbox').getByRole('option').elements();
  await expect
    .poll(() => offered().map(({ textContent }) => textContent))
    .toEqual(['AbelRetire', 'MossRetire']);
});

test('who approves their own record says so, and hears when it has moved on', async () => {
  const approvePlanRecord = vi.fn(async () => refuse('revision_conflict'));
  // The first load gives a record awaiting approval, and later ones give it as withdrawn, as if
  // someone else had acted in between. The refused approval must therefore lead to a second load
  // for "Withdrawn" to appear.
  const loadPlanRecord = vi
    .fn(async () => answer(shownRecord('first', 'withdrawn', 3)))
    .mockResolvedValueOnce(answer(shownRecord('first', 'pending-approval')));
  open('/records/first', { library: { approvePlanRecord, loadPlanRecord } });
  await expect.element(button('Approve')).toBeDisabled();
  await userEvent.click(page.getByRole('checkbox'));
  await page.getByLabelText('Approval note').fill(' Fine. ');
  await userEvent.click(button('Approve'));
  await expect.element(page.getByText(/^Something has changed since/)).toBeVisible();
  await expect.element(page.getByText('Withdrawn', { exact: true })).toBeVisible();
  expect(button('Approve').query()).toBeNull();
  expect(approvePlanRecord).toHaveBeenCalledWith('first', {
    expectedRevision: 2,
    attestedSelfApproval: true,
    approvalNote: 'Fine.',
  });
});

test('a capture first asks who it is, and keeps what was typed when its draft is discarded', async () => {
  const createPlanRecordDraft = vi.fn(async () => answer(shownRecord('new-one', 'draft', 1)));
  const discardPlanRecordDraft = vi.fn(async () => answer(null));
  open('/records/new?planId=plan', {
    acting: null,
    records: [shownRecord('head', 'approved')],
    library: { createPlanRecordDraft, discardPlanRecordDraft },
  });
  await page.getByLabelText('Name').fill('Ann');
  await page.getByLabelText('E-mail').fill('ann@firm.test');
  await userEvent.click(button('Add adviser'));
  const rationale = page.getByLabelText('Why this capture should become the approved record');
  // Spaces alone do not count as a rationale.
  await rationale.fill('  ');
  await expect.element(button('Create immutable draft')).toBeDisabled();
  await rationale.fill(' So. ');
  // The counter leaves out the outer spaces: " So. " has five characters but counts as 3.
  await expect.element(page.getByText('3 / 4000')).toBeVisible();
  await userEvent.click(button('Create immutable draft'));
  await expect.element(page.getByText('Why new-one')).toBeVisible();
  expect(createPlanRecordDraft).toHaveBeenCalledWith({
    source: { kind: 'plan', planId: 'plan' },
    predecessorRecordId: 'head',
    rationale: 'So.',
  });
  await userEvent.click(button('Discard draft'));
  // The draft was created with the trimmed text, yet the form gives back the text as typed, spaces
  // included.
  await expect.element(rationale).toHaveValue(' So. ');
  expect(discardPlanRecordDraft).toHaveBeenCalledWith('new-one', 1);
});
