/*
 * Drives the workspace screen in a browser against a library held in memory. Before each test the
 * library is made anew with one client and one plan; `open` then renders the screen at an address,
 * and can replace single library calls to force refusals or failures. Tests check what is on the
 * page, what the library holds afterwards, and the path the screen leads to, which `Address`
 * prints.
 */
import { MemoryRouter, Route, Routes, useLocation, useNavigate } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { type Answer, refuse } from '#archive-parser/records/answers.ts';
import type { BaselineSummary } from '#archive-parser/records/plans/baselineRules.ts';
import { samplePlan } from '#engine/model/testing/samplePlan.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import { PlanStoreProvider } from '#planner-ui/plans/PlanStoreProvider.tsx';
import { MemoryPlanStore } from '#planner-ui/plans/testing/memoryPlanStore.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { MemoryLibrary } from '../../library/testing/memoryLibrary.ts';
import { ScenarioWorkspaceScreen } from './ScenarioWorkspaceScreen.tsx';

/**
 * The name is fixed because tests look for texts built from it, such as the suggested “Retire in
 * 2031 baseline”.
 */
const plan = { ...samplePlan(), name: 'Retire in 2031' };
let library: MemoryLibrary;
let clientId: string;
/**
 * Set when `Address` renders, so it can be called only after `open`.
 */
let goTo: (address: string) => void;

beforeEach(async () => {
  await page.viewport(1280, 900);
  library = new MemoryLibrary();
  clientId = library.addClient('Lee').id;
  library.savePlan(JSON.stringify(plan), clientId);
});

/**
 * `changes` are spread last, so they win over the calls of the memory library. The cast allows a
 * desktop with only the two parts that this screen uses. The adviser's state is refused, and the
 * workspace is expected to show all the same.
 */
function open(address: string, changes: Partial<LibraryApi> = {}) {
  const desktop = {
    library: { ...library.api, ...changes },
    adviser: { getState: async () => refuse('storage_error') },
  } as unknown as DesktopApi;
  const screen = <ScenarioWorkspaceScreen desktop={desktop} />;
  render(
    <PlanStoreProvider store={new MemoryPlanStore()}>
      <MemoryRouter initialEntries={[address]}>
        <Routes>
          <Route path="/meeting/client/:clientId" element={screen} />
          <Route path="/meeting/:planId" element={screen} />
          <Route path="*" element={null} />
        </Routes>
        <Address />
      </MemoryRouter>
    </PlanStoreProvider>,
  );
}

/**
 * Stands beside the routes, not inside one, so it stays mounted when the screen leads elsewhere.
 * It prints the path without the query, so the baseline in the address is not part of it.
 */
function Address() {
  goTo = useNavigate();
  return <output>{useLocation().pathname}</output>;
}

const button = (name: string) => page.getByRole('button', { name, exact: true });
const text = (what: string | RegExp) => page.getByText(what);
/**
 * Looks for the heading of the card, because the name alone is also found in the list.
 */
const opened = (name: string) => page.getByRole('heading', { level: 2, name, exact: true });
/**
 * Leaves out the header row and takes the first cell of each other row: the name, followed by
 * “Archived” where that applies. It reads the page at once without waiting, so tests poll it.
 */
const listed = () =>
  page
    .getByRole('row')
    .elements()
    .slice(1)
    .map((row) => row.querySelector('td')?.textContent?.trim());

/**
 * Does not wait for an outcome, because it also serves tests in which locking is refused or still
 * pending.
 */
async function lockAs(name: string): Promise<void> {
  await userEvent.click(button('Lock a baseline…'));
  await userEvent.fill(page.getByLabelText('Name of the baseline'), name);
  await userEvent.click(page.getByRole('checkbox'));
  await userEvent.click(button('Lock baseline'));
}

test('what was locked opens, goes behind the others once it is archived, and comes back', async () => {
  open(`/meeting/${plan.id}`);
  await userEvent.click(button('Lock a baseline…'));
  await expect
    .element(page.getByLabelText('Name of the baseline'))
    .toHaveValue('Retire in 2031 baseline');
  // The name is already filled in, so it is the missing tick that disables the button.
  await expect.element(button('Lock baseline')).toBeDisabled();
  await userEvent.click(button('Cancel'));

  await lockAs('First');
  await expect.element(text('Locked “First” from the latest committed plan.')).toBeVisible();
  await lockAs('Second');
  await expect.element(opened('Second')).toBeVisible();
  await expect.poll(listed).toEqual(['Second', 'First']);

  // Archiving moves “Second” behind “First”, yet its card must stay open. Without its id in the
  // address, the fallback would open “First”.
  await userEvent.click(button('Archive'));
  await expect.poll(listed).toEqual(['First', 'Second Archived']);
  await expect.element(opened('Second')).toBeVisible();
  await userEvent.click(button('Restore'));
  await expect.element(text('Restored “Second”.')).toBeVisible();
  await expect.poll(listed).toEqual(['Second', 'First']);
  // The link must name both the plan being compared and the open baseline.
  await expect
    .element(page.getByRole('link', { name: 'Open meeting' }))
    .toHaveAttribute('href', `/meeting/${plan.id}/view?baseline=${library.baselines[0]?.id}`);
});

test('a refusal is told where the name was typed, which stays', async () => {
  open(`/meeting/${plan.id}`, { lockBaseline: async () => refuse('cap_reached') });
  await lockAs('First');
  await expect
    .element(page.getByRole('dialog').getByText(/^Could not lock this baseline: the library limit/))
    .toBeVisible();
  // The field is found only while the dialog is open, so this also shows that a refusal does not
  // close it.
  await expect.element(page.getByLabelText('Name of the baseline')).toHaveValue('First');
});

test('says that entries with open issues are not locked', async () => {
  // The dialog only asks whether there is a draft, not what is in it, so an empty object is
  // enough.
  await library.api.savePlanDraft?.(plan.id, '{}');
  open(`/meeting/${plan.id}`);
  await userEvent.click(button('Lock a baseline…'));
  await expect.element(text(/^Locked as last saved/)).toBeVisible();
});

test.each([
  ['Start a new proposal…', 'Start proposal', 'scenarios'],
  ['Restore an editable copy…', 'Restore copy', 'results'],
])('%s makes a plan of the household, and leads to it', async (way, confirm, planPage) => {
  library.lockBaseline(plan.id, 'Agreed');
  // Leaves the household with a baseline but no plan. It can therefore be reached only through its
  // client, and the one plan found later must be the copy.
  library.plans.clear();
  open(`/meeting/client/${clientId}`);
  await userEvent.click(button(way));
  await userEvent.fill(page.getByLabelText('Name of the new plan'), 'Next');
  await userEvent.click(button(confirm));
  await expect.poll(() => [...library.plans.values()]).toHaveLength(1);
  const copy = [...library.plans.values()][0]?.summary;
  expect(copy).toMatchObject({ name: 'Next', clientId });
  // The path is the text printed by `Address`; the two purposes lead to different pages of the new
  // plan.
  await expect.element(text(`/plan/${copy?.id}/${planPage}`)).toBeInTheDocument();
});

test('names the inputs that differ from the baseline, for each plan of the household', async () => {
  library.lockBaseline(plan.id, 'Agreed');
  // Apart from its id and name, this plan differs from the locked one only in the state, so
  // “household › state” is the input to be named.
  const moved = { ...plan, id: 'moved', name: 'Moved' };
  library.savePlan(
    JSON.stringify({ ...moved, household: { ...plan.household, state: 'FL' } }),
    clientId,
  );
  open(`/meeting/${plan.id}`);
  await userEvent.click(button('Compare inputs…'));
  await expect.element(text('The plan is exactly as it was locked.')).toBeVisible();
  const compared = page.getByLabelText('Compared with the plan');
  await userEvent.selectOptions(compared, 'Moved');
  await expect.element(text('household › state')).toBeVisible();
  // The select on the page still offers the plan after it has gone from the library, so choosing
  // it leads to the refusal `not_found`.
  library.plans.delete(plan.id);
  await userEvent.selectOptions(compared, 'Retire in 2031');
  await expect.element(text('That comparison plan is no longer available.')).toBeVisible();
});

// The cases cover an unknown plan, an unknown client, baselines that cannot be listed and plans
// that cannot be listed. The last two replace one library call with a rejected promise.
test.each<[string, string, Partial<LibraryApi>]>([
  [
    'This editable plan no longer exists. Open its client-level meeting workspace from the library to recover locked baselines.',
    '/meeting/gone',
    {},
  ],
  ['This client no longer exists.', '/meeting/client/gone', {}],
  [
    'Locked baselines could not be read. Reopen the library and try again.',
    `/meeting/${plan.id}`,
    { listBaselines: () => Promise.reject(new Error()) },
  ],
  [
    'The library could not be read. Reopen it and try again.',
    `/meeting/${plan.id}`,
    { listPlans: () => Promise.reject(new Error()) },
  ],
])('says why it does not open: %s', async (error, address, changes) => {
  open(address, changes);
  await expect.element(text(error)).toBeVisible();
});

test('a baseline that cannot be read is shown as such, and hides no other', async () => {
  library.lockBaseline(plan.id, 'Agreed');
  const [readable] = library.baselines;
  const unreadable = { ...readable, id: 'bad', name: 'Unreadable baseline', corrupted: true };
  // The address names the unreadable baseline, so that one opens although a readable one is in the
  // list.
  open(`/meeting/${plan.id}?baseline=bad`, {
    listBaselines: async () => [unreadable as BaselineSummary, ...library.baselines],
  });
  await expect.element(text(/^This baseline cannot be read/)).toBeVisible();
  await userEvent.click(page.getByRole('gridcell', { name: 'Agreed' }));
  await expect.element(opened('Agreed')).toBeVisible();
});

test('opens with a baseline that can be read', async () => {
  library.lockBaseline(plan.id, 'Agreed');
  const [readable] = library.baselines;
  const unreadable = { ...readable, id: 'bad', name: 'Unreadable baseline', corrupted: true };
  // Without a baseline in the address, the unreadable one is passed over although it comes first
  // in the list.
  open(`/meeting/${plan.id}`, {
    listBaselines: async () => [unreadable as BaselineSummary, ...library.baselines],
  });
  await expect.element(opened('Agreed')).toBeVisible();
});

test('what was asked of one household shows nothing at another', async () => {
  const other = library.addClient('Kim').id;
  // Holds back the answer to the lock until the screen has moved on to the other household.
  const sending = Promise.withResolvers<Answer<BaselineSummary>>();
  open(`/meeting/${plan.id}`, { lockBaseline: () => sending.promise });
  await lockAs('First');
  goTo(`/meeting/client/${other}`);
  await expect.element(text(/neither a plan nor a baseline/)).toBeVisible();
  sending.resolve(library.lockBaseline(plan.id, 'First'));
  await expect.poll(() => library.baselines).toHaveLength(1);
  // By now the lock is in the library. `query` looks once without waiting, and gives null if the
  // message is not on the page.
  expect(text(/^Locked “First”/).query()).toBeNull();
  await expect.element(text(`/meeting/client/${other}`)).toBeInTheDocument();
});
