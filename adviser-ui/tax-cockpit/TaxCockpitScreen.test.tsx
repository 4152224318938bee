/*
 * Runs the whole cockpit screen in a browser against libraries and checklists held in memory, and
 * drives it by its visible labels. The real engine computes the builds, unless a test replaces the
 * runner to watch how runs are cancelled. Each test starts from one client with one locked
 * baseline and one proposal. It then calls `open`, usually `build` and `adopt`, and checks both
 * the page and the stored records. Failures are staged by passing `open` replacements for single
 * library functions.
 */
import { MemoryRouter, Route, Routes, useLocation } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answer, refuse } from '#archive-parser/records/answers.ts';
import { computeTaxCockpit } from '#engine/compare/taxStrategy/cockpit.ts';
import { proposedActions } from '#engine/compare/taxStrategy/testing/proposedActions.ts';
import type { Plan } from '#engine/model/plan.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import { PlanStoreProvider } from '#planner-ui/plans/PlanStoreProvider.tsx';
import { MemoryPlanStore } from '#planner-ui/plans/testing/memoryPlanStore.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { MemoryLibrary } from '../library/testing/memoryLibrary.ts';
import type { runTaxCockpit } from './runTaxCockpit.ts';
import { TaxCockpitScreen } from './TaxCockpitScreen.tsx';
import { MemoryChecklists } from './testing/memoryChecklists.ts';

/**
 * Both plans come from the engine's own test data, and the amounts and years that the tests look
 * for depend on it.
 */
const { baselinePlan, proposalPlan } = proposedActions();
const cockpit = `/cockpit/${proposalPlan.id}`;

/**
 * Assigned anew before each test, so that no record or clock setting carries over. The helpers
 * read these variables when they are called, not when they are defined.
 */
let library: MemoryLibrary;
let records: MemoryChecklists;
let now: Date;
/**
 * Shared by all tests, which is why its calls and behavior are reset in `beforeEach`.
 */
const runner = vi.fn<typeof runTaxCockpit>();

beforeEach(async () => {
  await page.viewport(1280, 1000);
  library = new MemoryLibrary();
  records = new MemoryChecklists();
  // Months count from zero, so this is 18 December 2026. The date matters twice: the actions under
  // test are of 2026, and a step of two weeks is enough to reach the next year.
  now = new Date(2026, 11, 18);
  const { id } = library.addClient('Lee');
  library.savePlan(JSON.stringify(baselinePlan), id);
  // Locked before the proposal is saved, and as the only baseline, so that the screen can open it
  // without a choice.
  library.lockBaseline(baselinePlan.id, 'As agreed');
  propose(proposalPlan);
  // The reset also drops an implementation that an earlier test has set, such as the one that
  // never finishes.
  runner.mockReset().mockImplementation(async (request) => computeTaxCockpit(request));
});

/**
 * Tests call it again with the same id and other content, to act as a plan that was saved in the
 * meantime.
 */
const propose = (plan: Plan) => library.savePlan(JSON.stringify(plan));

/**
 * Mounts the screen at an address. `changes` is spread last and so wins over the functions in
 * memory. The cast is needed because just the parts of the desktop that these tests use are
 * supplied.
 */
function open(address = cockpit, changes: Partial<LibraryApi> = {}) {
  const desktop = {
    library: { ...library.api, ...records.api, ...changes },
    adviser: { getState: async () => refuse('storage_error') },
  } as unknown as DesktopApi;
  // The clock is a function that reads `now` on each call, so a test can move time while the page
  // stands open.
  render(
    <PlanStoreProvider store={new MemoryPlanStore()}>
      <MemoryRouter initialEntries={[address]}>
        <div id="kestrix-app-root">
          <Routes>
            <Route
              path="/cockpit/:planId"
              element={
                <TaxCockpitScreen desktop={desktop} cockpitRunner={runner} clock={() => now} />
              }
            />
          </Routes>
        </div>
        <Address />
      </MemoryRouter>
    </PlanStoreProvider>,
  );
}

/**
 * Shows where the router is. A memory router leaves the address bar of the browser untouched, so
 * the tests read the location from this output.
 */
function Address() {
  const { pathname, search } = useLocation();
  return <output aria-label="Address">{pathname + search}</output>;
}

/**
 * Exact names matter, because "Build" would otherwise match "Build again" as well.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const choice = (name: string) => page.getByLabelText(name, { exact: true });
/**
 * Looks within the section of 2026, which has its year as its label, and picks the entry by its
 * formatted amount. An amount has to be written as on the page, with a dollar sign and cents.
 */
const opportunity = (amount: string) =>
  page.getByRole('region', { name: '2026' }).getByRole('listitem').filter({ hasText: amount });

/**
 * The pattern fits both "Build" and "Build again", so the helper also serves for a second build
 * with another aim.
 */
async function build(aim = 'Maximize after-tax estate') {
  await userEvent.selectOptions(choice('Aim'), aim);
  await userEvent.click(page.getByRole('button', { name: /^Build/ }));
  await expect.element(button('Build again')).toBeVisible();
}

/**
 * Takes two clicks: the first asks for the adoption, the second confirms it in the dialog.
 */
async function adopt(amount: string) {
  await userEvent.click(opportunity(amount).getByRole('button', { name: 'Add to checklist' }));
  await userEvent.click(button('Adopt'));
}

// Follows one checklist from the first adoption until it is superseded. Two actions adopted for
// the same aim have to end up in one record.
test('the one baseline opens by itself, and actions of a build go on one checklist', async () => {
  open();
  await expect
    .element(choice('Address'))
    .toHaveTextContent(`${cockpit}?baseline=${library.baselines[0]?.id}`);
  await userEvent.click(button('Build'));
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('Choose an objective before building the tax cockpit.');
  // The missing aim has to be noticed before the runner is called, not by the runner.
  expect(runner).not.toHaveBeenCalled();
  await build();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await expect
    .element(opportunity('$2,000,000.00'))
    .toMatchTextContent(/Non-actionable — no checklist affordance\./);

  await adopt('$20,000.00');
  await expect
    .element(page.getByText('Checklist adopted for the selected modeled opportunity.'))
    .toBeVisible();
  // The pressed button is gone by now, so the focus has to be on the text that replaced it.
  await expect.element(page.getByText('On checklist — Proposed')).toHaveFocus();
  await adopt('$5,000.00');
  await expect
    .element(page.getByText('Modeled opportunity added to the existing checklist.'))
    .toBeVisible();
  expect(records.checklists.map(({ items }) => items.length)).toEqual([2]);

  await userEvent.click(button('Supersede checklist…'));
  await userEvent.fill(choice('Supersede reason (required)'), 'A new law');
  await userEvent.click(button('Supersede checklist'));
  await adopt('$5,000.00');
  await expect.element(opportunity('$5,000.00')).toMatchTextContent(/On checklist — Proposed/);
  // The newest checklist comes first: one item in the new one, while the superseded one keeps its
  // two. The entry that was adopted before could be adopted again, because the superseded
  // checklist no longer counts.
  expect(records.checklists.map(({ items }) => items.length)).toEqual([1, 2]);
});

test('with two baselines nothing is read until one is chosen; an archived one opens by its address', async () => {
  const listed = vi.fn(records.api.listTaxChecklists);
  library.lockBaseline(proposalPlan.id, 'Later');
  // The newest baseline comes first, so skipping one entry gives "As agreed", the one locked in
  // `beforeEach`.
  const [, agreed] = library.baselines;
  open(cockpit, { listTaxChecklists: listed });
  await expect.element(choice('Baseline')).toBeVisible();
  await expect.element(choice('Aim')).not.toBeInTheDocument();
  // Checklists belong to a pair of proposal and baseline, so they must not be listed before that
  // pair is known.
  expect(listed).not.toHaveBeenCalled();
  await userEvent.selectOptions(choice('Baseline'), 'Later');
  await expect.element(choice('Aim')).toBeVisible();

  // An archived baseline is no longer offered for a new choice, but an address that names it still
  // has to work, and the select then has to include it.
  await library.api.archiveBaseline?.(agreed?.id ?? '');
  open(`${cockpit}?baseline=${agreed?.id}`);
  await expect.element(choice('Baseline')).toHaveTextContent('LaterAs agreed (archived)');
  await expect.element(choice('Baseline')).toHaveValue(agreed?.id);
});

// Each row damages the library in one way and names the sentence that the page then shows. The row
// with the unknown baseline id leaves the library as it is, because its address alone is wrong.
test.each<[sentence: string, address: string, lose: () => void]>([
  ['The selected proposal plan is unavailable.', cockpit, () => library.plans.clear()],
  ['The selected locked baseline is unavailable.', `${cockpit}?baseline=gone`, () => {}],
  [
    'Lock a readable baseline before opening the tax cockpit.',
    cockpit,
    () => {
      // With its only baseline archived, the household has none left that could be opened without
      // naming it.
      library.baselines = library.baselines.map((one) => ({ ...one, archived: true }));
    },
  ],
  [
    'The locked baseline is not valid plan JSON.',
    cockpit,
    () => {
      // The record itself can still be listed, so the failure comes up only when its plan is
      // parsed.
      library.baselines = library.baselines.map((one) => ({ ...one, json: '{' }));
    },
  ],
])('says what is missing: %s', async (sentence, address, lose) => {
  // Has to run before `open`, because the screen reads the records as soon as it mounts.
  lose();
  open(address);
  await expect.element(page.getByText(sentence)).toBeVisible();
  await expect
    .element(page.getByRole('link', { name: 'Back' }))
    .toHaveAttribute('href', `/meeting/${proposalPlan.id}`);
});

// The year turns while the dialog is open, after the button was enabled and pressed. The disabled
// button alone would not cover this case, so the year has to be checked again on confirmation.
test('nothing of a build is adopted once its plans start in another year', async () => {
  open();
  await build();
  await userEvent.click(opportunity('$20,000.00').getByRole('button'));
  now = new Date(2027, 0, 1);
  await userEvent.click(button('Adopt'));
  // The sentence may stand in more than one place, so the first match is enough.
  const stale = page.getByText(/^This cockpit was built for 2026, but the plans now start in 2027/);
  await expect.element(stale.first()).toBeVisible();
  await expect.element(opportunity('$20,000.00').getByRole('button')).toBeDisabled();
  expect(records.checklists).toEqual([]);
});

// The refusal is forced here, while the newer plan is saved afterwards. Loading again must then
// show that newer plan, which has no actions left, instead of the one in memory.
test('a plan that was saved since is refused, and can be loaded again', async () => {
  open(cockpit, { createTaxChecklist: async () => refuse('invalid_input') });
  await build();
  await adopt('$20,000.00');
  await expect.element(page.getByText(/^The checklist input was refused\./)).toBeVisible();
  propose({ ...proposalPlan, strategies: { ...proposalPlan.strategies, retirementActions: [] } });
  await userEvent.click(button('Load again'));
  await expect.element(page.getByText(/^This proposal names no conversions/)).toBeVisible();
});

// The runner settles only when its signal aborts, so the first run is still going when the second
// begins.
test('a new build and another aim each withdraw the one that runs', async () => {
  const signals: AbortSignal[] = [];
  runner.mockImplementation((_request, { signal } = {}) => {
    if (signal) signals.push(signal);
    return new Promise((_resolve, reject) => {
      signal?.addEventListener('abort', () => reject(signal.reason));
    });
  });
  open();
  await userEvent.selectOptions(choice('Aim'), 'Maximize after-tax estate');
  await userEvent.click(button('Build'));
  await userEvent.click(button('Build'));
  await userEvent.selectOptions(choice('Aim'), 'Protect survivor liquidity');
  // The second click aborts the first run and the change of aim aborts the second. Neither may
  // show up as an error, which the next line checks.
  await expect.poll(() => signals.map(({ aborted }) => aborted)).toEqual([true, true]);
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('a proposal without named actions says so before any build, and leads to them', async () => {
  // An amount by year without an account: it counts as a planned conversion but gives the cockpit
  // no action to list. Together with the empty `retirementActions` this leads to the hint without
  // any build.
  const rothConversion = { mode: 'manual' as const, conversions: [{ year: 2027, amount: 20_000 }] };
  propose({
    ...proposalPlan,
    strategies: { ...proposalPlan.strategies, retirementActions: [], rothConversion },
  });
  open();
  await expect.element(page.getByText(/plans by year name no account yet/)).toBeVisible();
  await expect
    .element(page.getByRole('link', { name: 'Find the best conversions' }))
    .toHaveAttribute('href', `/plan/${proposalPlan.id}/optimize`);
});

// The actions are of 2026 and the clock says 2027. The text has to stay the same after the build,
// because a build leaves out past actions too.
test('a proposal whose actions are all of past years does not promise them', async () => {
  now = new Date(2027, 0, 4);
  open();
  const past = page.getByText(/^All that this proposal names was planned for years before 2027\./);
  await expect.element(past).toBeVisible();
  await build();
  await expect.element(past).toBeVisible();
});

test('a checklist whose memos are not all read lets no review begin, and tells of a changed plan', async () => {
  // Refuses just the memos of one checklist. The unfiltered list still succeeds, so the page opens
  // normally and the failure comes with the adopted checklist.
  open(cockpit, {
    listCpaMemos: async (filter) => (filter?.checklistId ? refuse('storage_error') : answer([])),
  });
  await build();
  await adopt('$20,000.00');
  await expect.element(page.getByText(/^Could not load finalized memos/)).toBeVisible();
  const changed = page.getByText(/^The plan has changed since this checklist was adopted/);
  await expect.element(changed).not.toBeInTheDocument();
  // Changes a figure that is not an action, which is enough to give the proposal another snapshot
  // hash than the one kept by the checklist.
  propose({ ...proposalPlan, expenses: { ...proposalPlan.expenses, baseAnnual: 60_000 } });
  // Opened without the replaced function, so the memos can be read this time and a review may
  // begin after a build.
  open();
  await expect.element(changed).toBeVisible();
  await build();
  await expect.element(button('Create annual rollover review')).toBeEnabled();
});

test('records that cannot be authenticated are told of, and the rest stands', async () => {
  open();
  await build();
  await adopt('$20,000.00');
  await expect.element(choice('Active checklist')).toBeVisible();
  // Taken while it is the only checklist. Adopting under another aim below creates a second one,
  // which is put in front of it.
  const [forged] = records.checklists;
  await build('Protect survivor liquidity');
  await adopt('$20,000.00');
  await expect.poll(() => records.checklists.length).toBe(2);
  open(cockpit, {
    // Refuses a single checklist by its id and passes the other on, to show that one bad record
    // does not hide the good one.
    loadTaxChecklist: async (id) =>
      id === forged?.checklistId ? refuse('corrupted') : records.api.loadTaxChecklist(id),
    listRolloverReviews: async () => refuse('corrupted'),
  });
  await expect.element(page.getByText('The checklist could not be authenticated.')).toBeVisible();
  await expect
    .element(page.getByText('The rollover review could not be authenticated.'))
    .toBeVisible();
  await expect
    .element(choice('Active checklist'))
    .toHaveTextContent('2026-12-18 · Protect survivor liquidity');

  open(cockpit, { loadTaxChecklist: async () => refuse('corrupted') });
  await expect.element(page.getByText('The checklist could not be authenticated.')).toBeVisible();
  // Saying that there is no checklist would be wrong here, since some exist but could not be read.
  await expect.element(page.getByText('No adopted checklist yet.')).not.toBeInTheDocument();
});
