/*
 * Runs the facts editor in a browser against a sample plan and compares what the user sees with
 * what lands in the plan. The steps within a test build on one another, so their order matters:
 * the questions on employer contributions, for instance, appear only after the IRA type is
 * recorded.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { RetirementActionEligibilityFactsEditor } from './FactsEditor.tsx';
import { givingPlan } from './testing/givingPlan.ts';

const press = (name: string | RegExp) => userEvent.click(page.getByRole('button', { name }));

test('records an IRA’s type and whether an employer paid into it', async () => {
  const open = await openPlan(givingPlan(), <RetirementActionEligibilityFactsEditor />);
  // nth counts from 0, so this is the second IRA's row; the record below shows that its id is
  // 'sep'.
  const type = page.getByLabelText('IRA type').nth(1);
  await type.selectOptions('SIMPLE IRA');
  await page.getByLabelText('SIMPLE participation start date').fill('2025-03-01');
  // Filling in the fields must leave the plan untouched until the record button is pressed.
  expect(open.plan.retirementActionEligibilityFacts).toBeUndefined();
  await press('Record: Shop IRA is a SIMPLE IRA I first took part in on 2025-03-01');
  expect(open.plan.retirementActionEligibilityFacts?.iraClassifications).toMatchObject([
    { sourceAccountId: 'sep', subtype: 'simple', simpleParticipationStartDate: '2025-03-01' },
  ]);

  // The last listed year is 2026, so this adds a row for 2027.
  await press('+ Year');
  await press('Record 2027');
  await expect.element(page.getByText(/^Choose an answer for 2027/)).toBeVisible();
  await page.getByLabelText('Employer contribution for 2027').selectOptions('none');
  // A real date in the wrong year, which reaches the date check because an answer is now chosen.
  await page.getByLabelText('Plan year end date for 2027').fill('2026-12-31');
  await press(/received no employer SEP or SIMPLE contribution/);
  await expect.element(page.getByText(/it must fall in 2027/)).toBeVisible();
  await page.getByLabelText('Plan year end date for 2027').fill('2027-12-31');
  await press(/for the plan year ending 2027-12-31/);
  expect(open.plan.retirementActionEligibilityFacts?.sepSimpleActivities).toMatchObject([
    { actionTaxYear: 2027, employerContributionMadeForPlanYear: false },
  ]);
  // Only selected, not recorded: the note changes its wording, while the plan keeps the SIMPLE
  // record until the removal below.
  await type.selectOptions('Traditional IRA');
  await expect
    .element(page.getByText(/^Recording this also removes the 1 employer-contribution year on/))
    .toBeVisible();
  // Removing the classification must take the 2027 activity with it, hence the two empty lists.
  await press('Remove Shop IRA (ID sep)');
  expect(open.issues).toEqual([]);
  expect(open.plan.retirementActionEligibilityFacts).toMatchObject({
    iraClassifications: [],
    sepSimpleActivities: [],
  });
});

test('takes a contribution to the cent, and $0 for all years at once', async () => {
  const open = await openPlan(givingPlan(), <RetirementActionEligibilityFactsEditor />);
  const contributions = () =>
    open.plan.retirementActionEligibilityFacts?.deductibleIraContributions.map(
      ({ taxYear, amountCents }) => [taxYear, amountCents],
    );
  await userEvent.click(page.getByText(/\(0 of 3 years on record\)/));
  await press('Record $0.00 for all 3 of these years');
  expect(contributions()).toEqual([
    [2024, 0],
    [2025, 0],
    [2026, 0],
  ]);
  await expect
    .element(page.getByText(/No deductible IRA contributions in any/))
    .not.toBeInTheDocument();

  const amountOf = (year: number) =>
    page.getByLabelText(`Deductible IRA contributions for ${year}`);
  // 2024 has $0.00 on record but its field is still blank, so the press asks for an amount and
  // leaves the record as it is.
  await press(/deductible IRA for 2024$/);
  await expect
    .element(page.getByText(/^Enter the exact amount contributed for 2024/))
    .toBeVisible();
  // Three decimals exceed the field's two, so the amount becomes null, the button says 'an amount'
  // and 2024 stays at 0.
  await amountOf(2024).fill('12.345');
  await press('Record: Ann contributed an amount to a deductible IRA for 2024');
  await amountOf(2025).fill('1,234.50');
  await press('Record: Ann contributed $1,234.50 to a deductible IRA for 2025');
  expect(contributions()).toEqual([
    [2024, 0],
    [2025, 123_450],
    [2026, 0],
  ]);
  // The row's title, and with it the name of this button, includes the recorded amount.
  await press('Remove 2025 · $1,234.50');
  await expect.element(amountOf(2025)).toHaveValue('');
  expect(contributions()).toHaveLength(2);
});

test('shows nothing where there is no IRA to give from', async () => {
  // Without accounts there is nobody's IRA to ask about, so even the heading must be absent.
  const plan = givingPlan({ accounts: [] });
  await openPlan(plan, <RetirementActionEligibilityFactsEditor />);
  await expect.element(page.getByText('IRA facts on record')).not.toBeInTheDocument();
});
