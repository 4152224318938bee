/*
 * Drives the discovery page in a browser against in-memory stores. `beforeEach` makes new stores,
 * `open` renders the page on them, and the tests then act through visible labels and check the
 * page's text or the records in `maps`. Some tests also write through `maps.api` directly, as if
 * somebody else had changed a record while the page is open. The table at the end swaps single
 * library calls to make opening fail.
 */
import { MemoryRouter, Route, Routes } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { refuse } from '#archive-parser/records/answers.ts';
import { samplePlan } from '#engine/model/testing/samplePlan.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import { PlanStoreProvider } from '#planner-ui/plans/PlanStoreProvider.tsx';
import { MemoryPlanStore } from '#planner-ui/plans/testing/memoryPlanStore.ts';
import { collectPages, PagesProvider } from '#planner-ui/routes/pages.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { MemoryLibrary } from '../library/testing/memoryLibrary.ts';
import { HouseholdMapDiscoveryScreen } from './HouseholdMapDiscoveryScreen.tsx';
import { MemoryHouseholdMaps } from './testing/memoryHouseholdMaps.ts';

const plan = samplePlan();
let library: MemoryLibrary;
let maps: MemoryHouseholdMaps;

beforeEach(async () => {
  await page.viewport(1280, 900);
  library = new MemoryLibrary();
  maps = new MemoryHouseholdMaps();
  // The plan needs a client that exists, because the page does not open for a plan whose household
  // is not listed.
  library.savePlan(JSON.stringify(plan), library.addClient('Lee').id);
});

/**
 * Needs the stores from `beforeEach`, so it must be called inside a test. `changes` is spread last
 * and therefore replaces calls of either store.
 */
function open(changes: Partial<LibraryApi> = {}) {
  const desktop = {
    library: { ...library.api, ...maps.api, ...changes },
    adviser: { getState: async () => refuse('storage_error') },
  } as unknown as DesktopApi;
  const screen = <HouseholdMapDiscoveryScreen desktop={desktop} />;
  render(
    <PagesProvider pages={collectPages([])}>
      <PlanStoreProvider store={new MemoryPlanStore()}>
        <MemoryRouter initialEntries={[`/household-map/${plan.id}`]}>
          <Routes>
            <Route path="/household-map/:planId" element={screen} />
          </Routes>
        </MemoryRouter>
      </PlanStoreProvider>
    </PagesProvider>,
  );
}

/**
 * Locators search only when they are used, so these can be made before anything is rendered.
 * `first()` is needed where several buttons match, such as one "Create follow-up" for each missing
 * fact.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name }).first();
/**
 * The anchor keeps out buttons that merely mention the account, such as "Create follow-up:
 * Savings: …". The open end lets the item match after a badge has been added to it.
 */
const savings = button(/^Savings, Cash/);

// Two saves bring the note to revision 2. The second one works only if the page has taken over the
// revision that the first one produced.
test('a note on an item stands on the map, and is changed on the revision that was seen', async () => {
  open();
  await userEvent.click(savings);
  await userEvent.selectOptions(page.getByLabelText('Status'), 'Confirmed');
  await userEvent.fill(page.getByLabelText('Source'), 'Statement');
  await userEvent.fill(page.getByLabelText('As of'), '2026-01-05');
  await userEvent.click(button('Save note'));
  await expect.element(savings).toMatchTextContent('Confirmed · Statement, as of Jan 5, 2026');
  await userEvent.fill(page.getByLabelText('Note'), 'Asked again');
  await userEvent.click(button('Save note'));
  await expect
    .poll(() => [...maps.annotations.values()])
    .toMatchObject([
      { nodeKey: 'acct:savings', planId: plan.id, revision: 2, note: 'Asked again' },
    ]);

  // Changes the note behind the page's back. The page still holds revision 2, so its next save is
  // refused as a conflict.
  const [stored] = [...maps.annotations.values()];
  await maps.api.upsertHouseholdMapAnnotation({
    ...(stored as NonNullable<typeof stored>),
    note: 'By somebody else',
    expectedRevision: 2,
  });
  await userEvent.fill(page.getByLabelText('Note'), 'Too late');
  await userEvent.click(button('Save note'));
  await expect
    .element(page.getByText('Another change updated this note. The latest copy has been reloaded.'))
    .toBeVisible();
  // The conflict concerns this very note, so the stored text replaces the typed "Too late".
  await expect.element(page.getByLabelText('Note')).toHaveValue('By somebody else');
});

// Closing changes the status and keeps the record: the follow-up leaves the list, but
// `maps.actions` still holds it as `done`.
test('what is missing becomes a follow-up, which is open until somebody closes it', async () => {
  open();
  await userEvent.click(savings);
  await userEvent.click(button(/^Create follow-up/));
  const followUp = page.getByText(
    'No estate destination set. The legacy default applies · Savings',
  );
  await expect.element(followUp).toBeVisible();
  await userEvent.click(button('Mark done'));
  await expect.element(followUp).not.toBeInTheDocument();
  expect([...maps.actions.values()]).toMatchObject([{ status: 'done', nodeKey: 'acct:savings' }]);
});

// Here the conflict is about a follow-up, not the note. The page reloads its records, and the
// unsaved draft has to survive that, unlike in the conflict on the note itself.
test('a note that is being typed outlives what somebody else has changed', async () => {
  open();
  await userEvent.click(savings);
  await userEvent.click(button(/^Create follow-up/));
  await userEvent.fill(page.getByLabelText('Note'), 'Half a thought');
  // A new follow-up has revision 1. Changing its detail here leaves the page with an outdated
  // revision, so "Mark done" meets a conflict.
  const [followUp] = [...maps.actions.values()];
  await maps.api.updateHouseholdMapAction(followUp?.id ?? '', { expectedRevision: 1, detail: 'x' });
  await userEvent.click(button('Mark done'));
  await expect.element(page.getByText(/^Another change updated this follow-up/)).toBeVisible();
  await expect.element(page.getByLabelText('Note')).toHaveValue('Half a thought');
});

// Typing alone need not store a note. The steps below cover a choice on another prompt, a choice
// on the same prompt, the `pagehide` event and unmounting.
test('notes on a checklist are stored with the next choice, or when the screen closes', async () => {
  open();
  await userEvent.selectOptions(page.getByLabelText('Start a checklist'), 'builtin-retiree');
  await userEvent.click(button('Start'));
  const notes = page.getByLabelText('Note');
  await userEvent.fill(notes.nth(0), 'At 70');
  await userEvent.click(page.getByLabelText('Confirmed').nth(1));
  // Skips the history entry that is there before the first edit. The empty fallback lets polling
  // go on while no run is stored yet.
  const stored = () => [...maps.runs.values()][0]?.history.slice(1) ?? [];
  await expect.poll(stored).toMatchObject([
    { note: 'At 70', state: 'pending' },
    { note: '', state: 'confirmed' },
  ]);
  // The first prompt has a note but is still `pending`, so only the confirmed second one counts.
  await expect.element(page.getByText(/1 of 8 prompts addressed/)).toBeVisible();

  // Note and choice belong to the same prompt here, so the last entry must carry both.
  await userEvent.fill(notes.nth(2), 'Lump sum');
  await userEvent.click(page.getByLabelText('Not applicable').nth(2));
  await expect
    .poll(() => stored().at(-1))
    .toMatchObject({ note: 'Lump sum', state: 'not_applicable' });

  // No choice follows this note, so the event has to get it stored. The prompt's state stays
  // `pending`.
  await userEvent.fill(notes.nth(3), 'In May');
  dispatchEvent(new Event('pagehide'));
  await expect.poll(() => stored().at(-1)).toMatchObject({ note: 'In May', state: 'pending' });

  // Rendering null removes the page without a `pagehide` event, so unmounting has to store the
  // note too.
  await userEvent.fill(notes.nth(4), 'By the custodian');
  render(null);
  await expect.poll(() => stored().at(-1)).toMatchObject({ note: 'By the custodian' });
});

test('what cannot be read is told, and hides nothing else', async () => {
  // With an empty `nodeKey` the record fits no map item. It can show up only in the count of
  // unreadable notes.
  const unreadable = { id: 'gone', nodeKey: '', status: 'unknown', corrupted: true };
  maps.unreadable.push(unreadable as unknown as (typeof maps.unreadable)[number]);
  open();
  await expect.element(page.getByText(/^1 note of this household cannot be read/)).toBeVisible();
  await expect.element(savings).toBeVisible();
});

// Each row pairs the expected text with the calls that cause it. `refuse` still resolves, to an
// answer that is not ok, whereas the last row rejects and so gets the general text. The plan `{`
// is read successfully and fails only when it is parsed.
test.each<[string, Partial<LibraryApi>]>([
  ['The selected plan is unavailable.', { loadPlan: async () => refuse('corrupted') }],
  ['The selected plan is no longer in the library.', { listPlans: async () => [] }],
  ['The plan household is no longer in the library.', { listClients: async () => [] }],
  [
    'The selected plan is not valid plan JSON.',
    { loadPlan: async () => ({ ok: true, value: '{' }) },
  ],
  [
    'The encrypted library is unavailable for this follow-up.',
    { listHouseholdMapActions: async () => refuse('storage_error') },
  ],
  ['Unable to open household discovery.', { listClients: () => Promise.reject(new Error()) }],
])('says why it does not open: %s', async (text, changes) => {
  open(changes);
  await expect.element(page.getByText(text)).toBeVisible();
});
