/*
 * Drives the insurance section in a browser as a user would, then checks both the page and the
 * plan that results. Most tests open a plan with `openPlan`, act through labels and buttons, and
 * read `open.plan` and `open.issues` afterwards. The rules for premium end ages are checked
 * directly on policies, without a page. Because the list shows policies in another order than the
 * plan stores them, several expectations hinge on which of the two orders they use.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { createEmptyPlan, type InsurancePolicy, type Plan } from '#engine/model/plan.ts';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { InsuranceSection } from './InsuranceSection.tsx';
import { makeInsurance } from './policyDefaults.ts';
import { setPremiumMode } from './premiumMode.ts';

const press = (name: string) => userEvent.click(page.getByRole('button', { name }));
/**
 * Reads the titles in page order, which is the order the list tests are about.
 */
const headings = () => [...document.querySelectorAll('summary h3')].map((h3) => h3.textContent);

/**
 * Stores the policies in the order given, all on the first person, and replaces only their default
 * names.
 */
function planWith(...names: readonly [InsurancePolicy['kind'], string][]): Plan {
  const plan = createEmptyPlan();
  const me = plan.household.people[0]?.id ?? '';
  plan.insurance = names.map(([kind, name]) => ({ ...makeInsurance(kind, me), name }));
  return plan;
}

test('adds a policy and takes the user to its first field', async () => {
  const open = await openPlan(createEmptyPlan(), <InsuranceSection />);
  await expect.element(page.getByText('No policies yet. Add one below.')).toBeVisible();
  await press('+ Permanent life');
  await press('+ Long-term care');
  // Both policies have a name field. Long-term care is listed first although it was added last, so
  // the first field belongs to the newest policy.
  const name = page.getByLabelText('Name').first();
  await expect.element(name).toHaveFocus();
  await expect.element(name).toHaveValue('LTC policy');
  // Clearing the name must not leave an issue: the label of the kind takes its place, which is why
  // "Long-term care" is expected below rather than "LTC policy".
  await name.fill('');
  expect(open.issues).toEqual([]);
  // The plan keeps the order of adding, unlike the page.
  expect(open.plan.insurance).toMatchObject([
    { kind: 'permanentLife', name: 'Whole life', beneficiary: 'estate', cashValueGrowthPct: 4 },
    { kind: 'ltc', name: 'Long-term care', benefitPeriodYears: 3, eliminationPeriodDays: 90 },
  ]);
});

test('lists kind after kind and tells equal names apart, but edits each in its place', async () => {
  const plan = planWith(['permanentLife', 'Mine'], ['ltc', 'Mine'], ['ltc', 'Mine'], ['ltc', 'B']);
  const open = await openPlan(plan, <InsuranceSection />);
  // Equal names are numbered within a kind only: the two LTC policies get numbers, while the
  // permanent life policy with the same name needs none.
  expect(headings()).toEqual(['Mine (1)', 'Mine (2)', 'B', 'Mine']);
  await userEvent.click(page.getByRole('heading', { name: 'Mine (2)' }));
  // The second premium field on the page belongs to "Mine (2)", which is at index 2 in the plan.
  // Mistaking the displayed position for the index would put 1200 at index 1.
  await page.getByLabelText('Annual premium').nth(1).fill('1200');
  expect(open.plan.insurance.map(({ annualPremium }) => annualPremium)).toEqual([0, 0, 1200, 0]);
  // "Mine (1)" is at index 1 in the plan, so the policies from 0, 2 and 3 remain.
  await press('Remove Long-term care Mine (1)');
  expect(open.plan.insurance.map(({ id }) => id)).toEqual(
    [0, 2, 3].map((index) => plan.insurance[index]?.id),
  );
});

test('keeps a benefit period as entered, and whole days', async () => {
  const open = await openPlan(planWith(['ltc', 'Mine']), <InsuranceSection />);
  await page.getByLabelText('Benefit period (years)').fill('2.5');
  // Days are rounded, so 30.5 becomes 31, while 2.5 years stay as typed.
  await page.getByLabelText('Elimination period (days)').fill('30.5');
  expect(open.plan.insurance).toMatchObject([
    { benefitPeriodYears: 2.5, eliminationPeriodDays: 31 },
  ]);
  const lifetime = page.getByLabelText('Lifetime benefit period');
  await lifetime.click();
  expect(open.plan.insurance).toMatchObject([{ benefitPeriodYears: 'lifetime' }]);
  await lifetime.click();
  // Choosing lifetime overwrote the 2.5, so switching back gives the default of 3.
  expect(open.plan.insurance).toMatchObject([{ benefitPeriodYears: 3 }]);
});

test.each([
  { mode: 'untilAge', stored: undefined, becomes: 65 },
  { mode: 'untilAge', stored: 30, becomes: 65 },
  { mode: 'untilAge', stored: 70, becomes: 70 },
  { mode: 'lifetime', stored: 30, becomes: undefined },
  { mode: 'paidUp', stored: 70, becomes: 70 },
  { mode: 'paidUp', stored: undefined, becomes: undefined },
] as const)('makes of end age $stored under $mode $becomes', ({ mode, stored, becomes }) => {
  // Both kinds must follow the same rules, so each case runs for both.
  for (const kind of ['ltc', 'permanentLife'] as const) {
    const policy = makeInsurance(kind, 'me');
    // Left out rather than set to undefined, so that the property is truly absent at the start.
    if (stored !== undefined) policy.premiumEndAge = stored;
    setPremiumMode(policy, mode);
    expect(policy.premiumMode).toBe(mode);
    expect(policy.premiumEndAge).toBe(becomes);
    // `toBe(undefined)` would also pass for a property that exists with the value undefined; this
    // demands that it is gone.
    expect('premiumEndAge' in policy).toBe(becomes !== undefined);
  }
});

test('asks for an illustration schedule until it has a row, and warns of an age twice', async () => {
  const open = await openPlan(planWith(['permanentLife', 'Mine']), <InsuranceSection />);
  await page.getByLabelText('Cash value grows by').selectOptions('Illustration schedule');
  // A schedule without rows is an issue of the plan, reported at the fieldset as a whole.
  expect(open.issues).toHaveLength(1);
  const schedule = page.getByRole('group', { name: 'Cash-value schedule (age → value)' });
  await expect.element(schedule).toHaveAttribute('aria-invalid', 'true');
  await expect.element(schedule).toHaveAttribute('data-path', 'insurance.0.cashValueSchedule');
  await expect.element(schedule).toHaveAccessibleDescription(/./);
  await press('+ Schedule row');
  expect(open.issues).toEqual([]);
  await press('+ Schedule row');
  // The two rows began at 65 and 66. With the first now at 70, the next new row gets 71.
  await page.getByLabelText('Age, row 1').fill('70');
  await page.getByLabelText('Value, row 1').fill('90k');
  await press('+ Schedule row');
  // A repeated age is stored all the same; only a warning follows.
  await page.getByLabelText('Age, row 2').fill('70');
  expect(open.plan.insurance).toMatchObject([
    {
      cashValueSchedule: [
        { age: 70, value: 90_000 },
        { age: 70, value: 0 },
        { age: 71, value: 0 },
      ],
    },
  ]);
  await expect
    .element(page.getByText(/^Age 70 appears more than once in this schedule\. Keep one value/))
    .toBeVisible();
  // One past 120 is out of range, so the new row takes the highest free age below it, 119.
  await page.getByLabelText('Age, row 3').fill('120');
  await press('+ Schedule row');
  await expect.element(page.getByLabelText('Age, row 4')).toHaveValue(119);
});
