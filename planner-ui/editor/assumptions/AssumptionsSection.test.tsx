/*
 * Mounts the assumptions section in a browser on an empty plan and checks what its fields write
 * into that plan. The controls are found by their visible labels, and `open.plan` is read again
 * after each step, so the assertions see the plan as edited. The steps within a test build on each
 * other and must keep their order.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { AssumptionsSection } from './AssumptionsSection.tsx';

const field = (label: string) => page.getByLabelText(label);
/**
 * Looks inside the group named after the asset class first, because the same label occurs once per
 * class.
 */
const fieldOf = (assetClass: string, label: string) =>
  page.getByRole('group', { name: assetClass }).getByLabelText(label);

test('changes the figures of a plan within their limits', async () => {
  const open = await openPlan(createEmptyPlan(), <AssumptionsSection />);
  await field('Inflation').fill('3.1');
  await field('Recent annual MAGI').fill('150000');
  await field('Local income tax').fill('11');
  await expect.element(page.getByText('Must be at most 10')).toBeVisible();
  await field('Safe withdrawal rate (SWR)').fill('');
  await expect.element(page.getByText('Enter a value')).toBeVisible();
  // Only the two valid entries arrive. 11 is above the limit of 10, so the local tax stays 0, and
  // the emptied withdrawal rate keeps its 4.
  expect(open.plan.assumptions).toMatchObject({
    inflationPct: 3.1,
    recentAnnualMagi: 150_000,
    localIncomeTaxPct: 0,
    safeWithdrawalRatePct: 4,
  });
  await expect.element(page.getByText(/they grow at this plan's 3.1% inflation/)).toBeVisible();
});

test('starts a fixed adjustment and a benefit cut afresh each time', async () => {
  const open = await openPlan(createEmptyPlan(), <AssumptionsSection />);
  const cola = field('Social Security COLA');
  await cola.selectOptions('Fixed rate');
  await field('COLA rate').fill('1.5');
  expect(open.plan.assumptions.ssCola).toEqual({ mode: 'fixed', annualPct: 1.5 });
  await cola.selectOptions('Match inflation');
  expect(open.plan.assumptions.ssCola).toEqual({ mode: 'matchInflation' });
  await cola.selectOptions('Fixed rate');
  // The earlier 1.5 is gone, because matching inflation replaced the whole object, so the rate
  // starts at 2 again.
  expect(open.plan.assumptions.ssCola).toEqual({ mode: 'fixed', annualPct: 2 });

  const cut = field('Model a benefit cut');
  await userEvent.click(cut);
  await field('From year').fill('2040.6');
  await field('Cut').fill('25');
  // A year is stored whole: 2040.6 becomes 2041.
  expect(open.plan.assumptions.ssHaircut).toEqual({ fromYear: 2041, cutPct: 25 });
  await userEvent.click(cut);
  expect(open.plan.assumptions.ssHaircut).toBeNull();
  await userEvent.click(cut);
  // Switching the cut off discarded 2041 and 25, so it returns with its starting figures.
  expect(open.plan.assumptions.ssHaircut).toEqual({ fromYear: 2034, cutPct: 17 });
});

test('takes the one heir tax rate for a class without its own', async () => {
  const open = await openPlan(createEmptyPlan(), <AssumptionsSection />);
  await field('Heir tax rate').fill('30');
  await userEvent.click(field('Override heir tax by account class'));
  expect(open.plan.assumptions.heirTaxByClass).toEqual({ traditional: 30, hsa: 30 });
  await field('HSA heir tax').fill('');
  await field('Traditional heir tax').fill('0');
  // The emptied HSA rate loses its key, while 0 stays as a real rate.
  expect(open.plan.assumptions.heirTaxByClass).toEqual({ traditional: 0 });
  await userEvent.click(field('Override heir tax by account class'));
  expect(open.plan.assumptions).not.toHaveProperty('heirTaxByClass');
  expect(open.issues).toEqual([]);
});

test('keeps each asset class figure that was entered, until all are reset', async () => {
  const open = await openPlan(createEmptyPlan(), <AssumptionsSection />);
  const reset = page.getByRole('button', { name: 'Reset to defaults' });
  await expect.element(reset).not.toBeInTheDocument();
  await fieldOf('US stocks', 'Expected return').fill('8');
  await fieldOf('US stocks', 'Expected return').fill('7');
  await fieldOf('Bonds', 'Interest yield').fill('3');
  // The second entry replaces the 8, and figures nobody typed are not stored.
  expect(open.plan.assumptions.assetClassParams).toEqual({
    usStocks: { returnPct: 7 },
    bonds: { interestYieldPct: 3 },
  });
  await userEvent.click(reset);
  expect(open.plan.assumptions).not.toHaveProperty('assetClassParams');
  await expect.element(fieldOf('Bonds', 'Interest yield')).toHaveValue(4);
});
