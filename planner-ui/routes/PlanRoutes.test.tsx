/*
 * Drives the routes of a plan in a real browser page, from an address to what is seen, typed and
 * stored. Each test calls open, which puts a plan into a store in memory and renders the routes
 * with a router of its own. The tests then act through the page or through that router, and check
 * the screen or the stored plans. The store is shared by all tests and emptied before each, so a
 * test has to add any further plan itself.
 */
import { createMemoryRouter, RouterProvider } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { createEmptyPlan, type Plan } from '#engine/model/plan.ts';
import { exampleCouple } from '../examples/households/exampleCouple.ts';
import { render } from '../kit/renderForTest.tsx';
import { PLANNER_PAGES } from '../plannerPages.ts';
import { PlanStoreProvider } from '../plans/PlanStoreProvider.tsx';
import { MemoryPlanStore } from '../plans/testing/memoryPlanStore.ts';
import { PlanRoutes } from './PlanRoutes.tsx';
import { collectPages, PagesProvider } from './pages.tsx';

const store = new MemoryPlanStore();
/**
 * The same map the store works on, so tests can plant and read plans without going through the
 * screens.
 */
const stored = store.plans;

beforeEach(() => stored.clear());

function open(
  address: string,
  plan: Plan | null = createEmptyPlan({ name: 'Ann' }),
  readOnly = false,
) {
  // The id is overwritten, so whatever plan is passed is found at /plan/ann.
  if (plan) stored.set('ann', { ...plan, id: 'ann' });
  // A memory router starts at its last entry. The one before it gives a test somewhere to go back
  // to, outside the plan.
  const router = createMemoryRouter(
    [
      { path: '/plan/*', element: <PlanRoutes /> },
      { path: '*', element: <p>Elsewhere</p> },
    ],
    { initialEntries: ['/before', address] },
  );
  render(
    <PlanStoreProvider store={store} readOnly={readOnly}>
      <PagesProvider pages={collectPages(PLANNER_PAGES)}>
        <RouterProvider router={router} />
      </PagesProvider>
    </PlanStoreProvider>,
  );
  return router;
}

/**
 * The exact match keeps a name from also finding links that merely contain it; headings are
 * matched more loosely.
 */
const link = (name: string) => page.getByRole('link', { name, exact: true });
const heading = (name: string) => page.getByRole('heading', { name });

/**
 * A plan that cannot be stored, because its pension was to be paid out in a year that has passed.
 */
function lateElection(): Plan {
  // The election year is reckoned from the clock, so it is past whenever the test runs. The IRA is
  // there because the election has to name an account to receive the rollover.
  const plan = createEmptyPlan({ name: 'Ann' });
  const own = { ownerPersonId: plan.household.people[0]?.id ?? '', annualReturnPct: null };
  plan.accounts = [
    {
      ...own,
      id: 'ira',
      name: 'IRA',
      type: 'traditional',
      kind: 'ira',
      balance: 1,
      annualContribution: 0,
    },
    {
      ...own,
      id: 'pension',
      name: 'Pension',
      type: 'pension',
      startAge: 65,
      monthlyAmount: 1000,
      colaPct: 0,
      survivorPct: 0,
      lumpSumOffer: { amount: 100_000, electionYear: new Date().getFullYear() - 1 },
      lumpSumElection: { rolloverAccountId: 'ira' },
    },
  ];
  return plan;
}

test('leads from the save indicator to the wrong field, in another section or a closed record', async () => {
  // Opens the section with the issue, although the test proper begins in another one.
  const router = open('/plan/ann/accounts', {
    ...lateElection(),
    updatedAtIso: `${new Date().getFullYear() - 1}-01-01T00:00:00Z`,
  });
  const indicator = page.getByRole('button', { name: 'Fix 1 issue to store. Show what to fix' });
  const electionYear = page.getByLabelText('Election year');
  // Loads the section with the issue first. After a click, the indicator waits only half a second
  // for that section to load, which may be too short on a busy machine.
  await expect.element(heading('Pension')).toBeVisible();
  router.navigate('/plan/ann/household');
  await expect.element(heading('Household')).toBeVisible();
  await userEvent.click(indicator);
  await expect.element(electionYear).toHaveFocus();

  // A click on the heading closes the record, which hides the field. The indicator must then open
  // the record before it can focus the field.
  await userEvent.click(heading('Pension'));
  await expect.element(electionYear).not.toBeVisible();
  await userEvent.click(indicator);
  await expect.element(electionYear).toHaveFocus();
  // The current year has not passed, so this settles the one issue and the plan can be stored.
  await userEvent.fill(electionYear, String(new Date().getFullYear()));
  await expect.element(page.getByText('Stored on this device')).toBeVisible();
});

test('stores what was typed before the plan is left, or the window closed', async () => {
  const router = open('/plan/ann/household');
  const name = page.getByLabelText('Plan name');
  await name.fill('Anna');
  // The store is read straight after the event, without polling, because a closing window gives no
  // time for later work: the write has to happen within the handler.
  dispatchEvent(new Event('pagehide'));
  expect(stored.get('ann')).toMatchObject({ name: 'Anna' });
  await name.fill('Annabel');
  router.navigate('/before');
  // Leaving by the router takes effect some time later, so here the store is polled.
  await expect.poll(() => stored.get('ann')).toMatchObject({ name: 'Annabel' });
});

test('does not show in one plan what was half typed into another', async () => {
  stored.set('bob', { ...createEmptyPlan({ name: 'Bob' }), id: 'bob' });
  const router = open('/plan/ann/spending');
  const spending = page.getByLabelText('Baseline annual spending');
  // This is not a number, so it can live only as text in the field and never become part of the
  // plan.
  await spending.fill('half');
  router.navigate('/plan/bob/spending');
  // Waits until Bob's plan is shown; before that, the spending field could still be Ann's.
  await expect.element(page.getByLabelText('Plan name')).toHaveValue('Bob');
  await expect.element(spending).not.toHaveValue('half');
});

test('replaces the address of a plan by that of its first section', async () => {
  const router = open('/plan/ann');
  await expect.poll(() => router.state.location.pathname).toBe('/plan/ann/household');
  // Going back reaches the page before the plan. Had the redirect added an entry instead of
  // replacing one, this step would land on /plan/ann and be sent forward again.
  await router.navigate(-1);
  await expect.element(page.getByText('Elsewhere')).toBeVisible();
});

test('says of an unknown plan that it is not here', async () => {
  // The store does hold a plan, but under another id.
  open('/plan/gone/household');
  await expect.element(heading('Plan not found')).toBeVisible();
  await expect.element(link('Browse examples')).toHaveAttribute('href', '/examples');
  await userEvent.click(page.getByText('Technical details'));
  await expect.element(page.getByText('Load failed with reason code: not_object')).toBeVisible();
});

test('says of an unknown section where it may have been meant to lead', async () => {
  const router = open('/plan/ann/banana');
  await expect.element(heading('This plan has no such section')).toBeVisible();
  await expect.element(link('Go to Household')).toHaveAttribute('href', '/plan/ann/household');
  // Each address is tried below the plan. Without a third value, the link should lead to that same
  // address; with one, to the nearest page that exists, as an unknown article leads to /learn.
  for (const [address, title, meant = address] of [
    ['/examples', 'Examples'],
    ['/learn', 'Learn'],
    ['/learn/glossary', 'Glossary'],
    [
      '/learn/roth-conversion-basics/x',
      'What a Roth conversion is',
      '/learn/roth-conversion-basics',
    ],
    ['/learn/no-such-article', 'Learn', '/learn'],
  ] as const) {
    await router.navigate(`/plan/ann${address}`);
    await expect.element(link(`Go to ${title}`)).toHaveAttribute('href', meant);
  }
  // Without a plan id, no plan is looked up, so the general page answers instead of the one for
  // unknown sections.
  await router.navigate('/plan');
  await expect.element(heading('This page doesn’t exist')).toBeVisible();
});

test('lets nobody change a plan that is read-only', async () => {
  // Passing undefined keeps the default plan, whereas null would store none.
  open('/plan/ann/household', undefined, true);
  await expect.element(page.getByLabelText('Filing status')).toBeDisabled();
  await expect.element(page.getByLabelText('Plan name')).toBeDisabled();
  await expect.element(page.getByText('Read-only')).toBeVisible();
  await expect
    .element(page.getByRole('button', { name: 'Duplicate plan' }))
    .not.toBeInTheDocument();
});

test('begins each section at its top, for whoever had scrolled down in the last', async () => {
  // A filled-in plan helps to make the section taller than the window.
  open('/plan/ann/household', exampleCouple.build());
  await expect.element(heading('Household')).toBeVisible();
  scrollTo(0, document.documentElement.scrollHeight);
  // Makes sure the page did scroll; if it could not, the last check would pass without proving
  // anything.
  expect(scrollY).toBeGreaterThan(0);
  await userEvent.click(link('Assumptions'));
  const section = page.getByRole('main');
  await expect.element(heading('Assumptions')).toBeVisible();
  // A negative top would mean that the start of the section lies above the visible window.
  expect(section.element().getBoundingClientRect().top).toBeGreaterThanOrEqual(0);
});
