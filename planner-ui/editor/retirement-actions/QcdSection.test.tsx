/*
 * Takes the gift section from an empty list through a refused and an accepted gift to the gift's
 * removal. Each step needs the state left by the one before it. The plan is read again at each
 * check, so the assertions see the schedule as it then stands.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { recordDeductibleContributionZeros } from './eligibilityFacts.ts';
import { RetirementActionQcdAuthoringSection } from './QcdSection.tsx';
import { QCD_CHARITY_ATTESTATIONS } from './qcdDraft.ts';
import { givingPlan } from './testing/givingPlan.ts';

const press = (name: string) => userEvent.click(page.getByRole('button', { name }));

test('schedules a gift, shows what comes of it, and removes it', async () => {
  const plan = givingPlan();
  // Recorded beforehand, so that the account's type is the only IRA fact the test has to enter on
  // the page.
  recordDeductibleContributionZeros(plan, 'ann', [2024, 2025, 2026]);
  const open = await openPlan(plan, <RetirementActionQcdAuthoringSection />);
  const gifts = () => open.plan.strategies.retirementActions;
  await expect.element(page.getByText('No charitable gifts are scheduled.')).toBeVisible();

  await press('+ Charitable gift');
  await expect.element(page.getByLabelText('Tax year')).toHaveFocus();
  await page.getByLabelText('Donor').selectOptions('ann');
  await expect.element(page.getByText(/^No IRA in this plan can fund a gift/)).toBeVisible();
  // Recording the type inside the form makes this IRA available, so the notice changes from no IRA
  // to some accounts.
  await press('Record: Rollover IRA is a traditional IRA');
  await expect.element(page.getByText('Some accounts cannot fund this gift.')).toBeVisible();
  await page.getByLabelText('Source IRA').selectOptions('Rollover IRA (traditional/ira; ID ira)');
  await page.getByLabelText('Gift amount').fill('1,000.50');
  await page.getByLabelText('Gift date').fill('2026-12-01');
  await page.getByLabelText('Execution sequence').fill('1');
  await page.getByLabelText('Charity name').fill('Shelter');
  await page.getByLabelText('Charity type').selectOptions('Public charity');
  // The attestations are still unticked, so the gift must be refused and the plan stay empty.
  await press('Schedule this gift');
  await expect.element(page.getByText(/^This gift was not created/)).toBeVisible();
  expect(gifts()).toEqual([]);

  for (const { label } of QCD_CHARITY_ATTESTATIONS) {
    await userEvent.click(page.getByLabelText(label));
  }
  await press('Schedule this gift');
  expect(open.issues).toEqual([]);
  // The amount is in cents: 1,000.50 dollars times 100 is 100,050.
  expect(gifts()).toMatchObject([{ kind: 'qcd', requestedAmount: 100_050, donorPersonId: 'ann' }]);
  await expect.element(page.getByText(/executing on 2026-12-01 for \$1,000\.50\./)).toBeVisible();

  // Removal takes two presses, the gift's own button and then a plain Remove.
  await press('Remove Qualified charitable distribution · 2026 · $1,000.50');
  await press('Remove');
  await expect.poll(gifts).toEqual([]);
});
