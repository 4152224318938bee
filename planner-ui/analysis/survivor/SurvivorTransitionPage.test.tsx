import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { exampleCouple } from '../../examples/households/exampleCouple.ts';
import { underSavedSingle } from '../../examples/households/underSavedSingle.ts';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { SurvivorTransitionPage } from './SurvivorTransitionPage.tsx';

test('shows what changes for each who stays, and puts the relief into the plan', async () => {
  const open = await openPlan(exampleCouple.build(), <SurvivorTransitionPage />);
  const heading = (name: string) => page.getByRole('heading', { name });
  await expect.element(heading('If Alex dies first')).toBeVisible();
  const table = page.getByRole('table', { name: 'Death-timing scenarios for Alex' });
  await expect.element(table.getByRole('row', { name: /^70 2032/ })).toBeVisible();

  const modelIt = page.getByRole('button', { name: 'model it in this plan' });
  await userEvent.click(modelIt);
  expect(open.plan.expenses.healthcare.ssa44).toEqual({
    survivorYears: true,
    retirementYears: false,
  });
  // The previous figures disappear until the new ones are there. The plan now includes the relief,
  // so it is not offered again.
  await expect.element(table).not.toBeInTheDocument();
  await expect.element(table).toBeVisible();
  await expect.element(modelIt).not.toBeInTheDocument();
});

test('tells a household of one that it is for couples', async () => {
  await openPlan(underSavedSingle.build(), <SurvivorTransitionPage />);
  await expect.element(page.getByText(/^This view is for plans with two adults/)).toBeVisible();
});
