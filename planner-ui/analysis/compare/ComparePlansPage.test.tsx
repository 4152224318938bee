import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { noAnnuityBrokerage } from '../../examples/households/annuityPurchasesEstate.ts';
import { render } from '../../kit/renderForTest.tsx';
import { listExampleSummaries, summaryOf } from '../../plans/deviceDatabase.ts';
import { PlanStoreProvider } from '../../plans/PlanStoreProvider.tsx';
import { MemoryPlanStore } from '../../plans/testing/memoryPlanStore.ts';
import { ComparePlansPage } from './ComparePlansPage.tsx';

// `listExampleSummaries` is replaced, because other test files store examples in the same browser
// database.
vi.mock('../../plans/deviceDatabase.ts', { spy: true });
beforeEach(() => {
  vi.mocked(listExampleSummaries).mockResolvedValue([]);
});

function openPage(...plans: readonly { readonly id: string }[]) {
  const store = new MemoryPlanStore();
  for (const plan of plans) store.plans.set(plan.id, plan);
  store.listPlans = async () => plans.map(summaryOf);
  render(
    <MemoryRouter>
      <PlanStoreProvider store={store}>
        <ComparePlansPage />
      </PlanStoreProvider>
    </MemoryRouter>,
  );
}

const thrifty = { ...noAnnuityBrokerage.build(), id: 'thrifty', name: 'Thrifty', origin: 'user' };
const lavish = structuredClone({ ...thrifty, id: 'lavish', name: 'Lavish' });
lavish.expenses.baseAnnual = 200_000;
const unreadable = { id: 'newer', name: 'Newer', updatedAtIso: '2000-01-01', schemaVersion: 99 };

test('holds two plans against each other, and keeps the choice in place', async () => {
  openPage(thrifty, lavish, unreadable);
  const planB = page.getByLabelText('Plan B');
  await expect.element(planB).toHaveValue('lavish');
  await expect.element(page.getByText('The money lasts only in “Thrifty”')).toBeVisible();
  await expect.element(page.getByRole('row', { name: /^Money lasts full plan/ })).toBeVisible();

  await userEvent.selectOptions(planB, 'thrifty');
  await expect.element(page.getByText(/^Choose two different plans/).first()).toBeVisible();
  await expect.element(page.getByRole('table')).not.toBeInTheDocument();
  await userEvent.selectOptions(planB, 'newer');
  await expect
    .element(page.getByText(/^Could not load one .+ \(newer_than_app\)\.$/))
    .toBeVisible();
  await userEvent.selectOptions(planB, 'lavish');
  await expect.element(page.getByRole('table')).toBeVisible();
  await expect.element(page.getByText(/newer_than_app/)).toBeVisible();
});

test('asks for a second plan', async () => {
  openPage(thrifty);
  await expect.element(page.getByRole('heading', { name: 'Two plans are needed' })).toBeVisible();
});
