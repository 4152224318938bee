import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { createEmptyPlan, type Plan } from '#engine/model/plan.ts';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { makeAccount } from '../accounts/accountDefaults.ts';
import { IncomeSection } from './IncomeSection.tsx';
import { makeIncome } from './incomeDefaults.ts';

const press = (name: string) => userEvent.click(page.getByRole('button', { name, exact: true }));
const field = (name: string) => page.getByLabelText(name, { exact: true });

/** A plan with one Social Security benefit that has these members. */
function planWithBenefit(members: object): Plan {
  const plan = createEmptyPlan();
  const [me] = plan.household.people;
  plan.incomes.push({ ...makeIncome('socialSecurity', me?.id ?? '', 2026), ...members } as never);
  return plan;
}

test('adds incomes of every kind but benefits, and goes to the first field of each', async () => {
  const open = await openPlan(createEmptyPlan(), <IncomeSection />);
  await expect.element(page.getByText('No income streams yet. Add one below.')).toBeVisible();
  await press('+ Wages');
  await expect.element(field('Person')).toHaveFocus();
  await press('+ Recurring income');
  await press('+ One-time income');
  expect(open.issues).toEqual([]);
  expect(open.plan.incomes.map(({ type }) => type)).toEqual(['wages', 'recurring', 'oneTime']);
  expect(page.getByRole('button', { name: '+ Social Security' }).elements()).toEqual([]);
  await press('Remove Rental income (Recurring income)');
  expect(open.plan.incomes.map(({ type }) => type)).toEqual(['wages', 'oneTime']);
});

test('says whose dollars a one-time amount is in, and never leaves it without a label', async () => {
  const open = await openPlan(createEmptyPlan(), <IncomeSection />);
  await press('+ One-time income');
  const year = new Date().getFullYear() + 1;
  await expect.element(field("Amount (today's $)")).toBeVisible();
  await userEvent.click(field('Inflation-adjusted'));
  await field(`Amount (${year} $)`).fill('25k');
  await field('Label').fill('');
  expect(open.plan.incomes).toMatchObject([
    { label: 'Event', year, amount: 25_000, inflationAdjusted: false, taxTreatment: 'none' },
  ]);
  await field('Year').fill('');
  await expect.element(page.getByText('Enter a value')).toBeVisible();
  expect(open.plan.incomes).toMatchObject([{ year }]);
});

test('names what is wrong with a recurring income that ends before it starts', async () => {
  const open = await openPlan(createEmptyPlan(), <IncomeSection />);
  await press('+ Recurring income');
  await field('Start year').fill('2040');
  await field('End year').fill('2039');
  const fault = 'a recurring income must end in or after the year it starts';
  expect(open.issues).toEqual([`incomes.0.endYear: ${fault}`]);
  await expect.element(field('End year')).toHaveAccessibleDescription(fault);
});

test('asks for the last year of a rent that goes on after the sale of a property', async () => {
  const plan = createEmptyPlan();
  const flat = makeAccount('property', '', 2026);
  plan.accounts.push({ ...flat, name: 'Flat', plannedSaleYear: 2040 } as never);
  await openPlan(plan, <IncomeSection />);
  await press('+ Recurring income');
  const end = field('End year');
  await expect.element(end).toHaveAccessibleDescription(/“Flat” is sold in 2040/);
  await end.fill('2039');
  await expect.element(end).not.toHaveAccessibleDescription(/sold/);
  await end.fill('');
  await field('Label').fill('Royalties');
  await expect.element(end).not.toHaveAccessibleDescription(/sold/);
});

test.each([
  [{ piaMonthly: null }, /^Not set$/],
  [{ piaMonthly: 2345.6 }, /^\$2,346 \(quick PIA\)$/],
  [{ piaMonthly: null, earnings: [{ year: 2020, amount: 60_000 }] }, /^\$\d+ \(earnings record\)$/],
])('shows a benefit and where it comes from: %o', async (members, text) => {
  await openPlan(planWithBenefit(members), <IncomeSection />);
  const benefit = page.getByRole('group', { name: 'PIA (monthly benefit at FRA)' });
  await expect.element(benefit.getByText(text)).toBeVisible();
  await expect.element(page.getByRole('group', { name: 'Claim age' })).toHaveTextContent('67y');
});

test('removes a benefit of somebody who left', async () => {
  const open = await openPlan(planWithBenefit({ piaMonthly: 900 }), <IncomeSection />);
  open.context?.update(({ incomes: [benefit] }) => Object.assign(benefit ?? {}, { personId: 'x' }));
  await expect
    .element(page.getByText(/^This benefit belongs to a person who is no longer in the household/))
    .toBeVisible();
  await userEvent.click(page.getByRole('button', { name: 'Remove (Social Security)' }));
  expect(open.issues).toEqual([]);
  expect(open.plan.incomes).toEqual([]);
});

test('asks before years of earnings go with a benefit', async () => {
  const earnings = [{ year: 2020, amount: 60_000 }];
  const open = await openPlan(planWithBenefit({ earnings }), <IncomeSection />);
  await press('Remove Me (Social Security)');
  await press('Cancel');
  expect(open.plan.incomes).toHaveLength(1);
  await press('Remove Me (Social Security)');
  await press('Remove benefit');
  await expect.poll(() => open.plan.incomes).toEqual([]);
});
