import { createMemoryRouter, RouterProvider } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { Plan } from '#engine/model/plan.ts';
import { render } from '../kit/renderForTest.tsx';
import { PlanStoreProvider } from '../plans/PlanStoreProvider.tsx';
import { MemoryPlanStore } from '../plans/testing/memoryPlanStore.ts';
import { ReportPage } from './ReportPage.tsx';
import { conversionSummary } from './reportPageLabels.ts';
import { exampleReport } from './testing/exampleReport.ts';

vi.mock('../plannerWorker/monteCarloClient.ts', () => ({
  runMonteCarlo: async () => ({ successRate: 0.87, pathCount: 1_000 }),
}));

function openReport(plan: Plan) {
  const store = new MemoryPlanStore();
  store.plans.set(plan.id, plan);
  const routes = [
    { path: '/plan/:planId/report', element: <ReportPage /> },
    { path: '*', element: 'elsewhere' },
  ];
  const router = createMemoryRouter(routes, { initialEntries: [`/plan/${plan.id}/report`] });
  render(
    <PlanStoreProvider store={store}>
      <RouterProvider router={router} />
    </PlanStoreProvider>,
  );
  return router;
}

test('answers first, names the window after the plan, and gives the name back', async () => {
  const { plan } = exampleReport('example-couple', (draft) => {
    draft.name = `${'A long life '.repeat(6)}together`;
  });
  const router = openReport(plan);
  const answer = page.getByRole('heading', { level: 2 }).first();
  await expect.element(answer).toMatchTextContent('The money very likely lasts to 2059');
  await expect.element(page.getByText(/^It lasts in 870 of 1,000 varied markets/)).toBeVisible();
  await expect.element(page.getByText(/^The plan counts on \$96,000 of spending/)).toBeVisible();
  expect(document.title).toMatch(/^A long life .{20,48}… · Report · Corvanta$/);
  // Joint accounts have no owner to name.
  const savings = page.getByRole('row', { name: /^Savings Cash — \$60,000$/ });
  await expect.element(savings).toBeVisible();
  await router.navigate('/');
  await expect.poll(() => document.title).toBe('Corvanta');
});

test('tells what the figures of later years rest on', async () => {
  const { plan } = exampleReport('annuity-purchases-estate', ({ household, strategies }) => {
    household.stateMoves = [{ fromYear: 2030, fromMonth: 6, state: 'OR' }];
    strategies.qcdAnnual = 12_000;
    // Otherwise conversions would empty the IRA before anybody is old enough for charitable gifts.
    strategies.rothConversion = { mode: 'none' };
  });
  openReport(plan);
  const pension = page.getByRole('row', { name: 'Pension (Jordan) $1,500/mo from age 65' });
  await expect.element(pension).toBeVisible();
  await expect.element(page.getByRole('row', { name: /Pension Jordan —$/ })).toBeVisible();
  await expect
    .element(page.getByText('The household lives in Oregon from June 2030.'))
    .toBeVisible();
  await expect.element(page.getByText(/charity straight from an IRA: \$12,000/)).toBeVisible();
});

test('says what is missing where there is nothing to report on', async () => {
  const { plan } = exampleReport('example-couple', (draft) => {
    draft.accounts = [];
    draft.incomes = [];
  });
  openReport(plan);
  await expect.element(page.getByText(/^No income and no savings are entered yet/)).toBeVisible();
  const past = structuredClone(plan);
  for (const person of past.household.people) person.dob = '1920-01-01';
  openReport(past);
  await expect.element(page.getByText(/^There is no year to project/)).toBeVisible();
});

test.each<[Plan['strategies']['rothConversion'], string]>([
  [{ mode: 'none' }, 'None'],
  [{ mode: 'manual', conversions: [{ year: 2030, amount: 1 }] }, 'Manual: 1 year(s)'],
  [
    { mode: 'fillToTarget', target: 'acaCliff', targetValue: null, startYear: 2027, endYear: 2030 },
    'Fill to acaCliff, 2027–2030',
  ],
])('words conversions in its own way: %j', (rothConversion, text) => {
  const { strategies } = exampleReport('example-couple').plan;
  expect(conversionSummary({ strategies: { ...strategies, rothConversion } })).toBe(text);
});
