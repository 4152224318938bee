/*
 * Walks a migrated conversion through its review in a browser page, from a refused empty save to
 * the finished action in the plan. The steps build on one another: the person opens up the
 * sources, and the date then decides which of them remain. A migrated gift sits beside the
 * conversion to show that saving one action leaves the other alone.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { usePlan } from '../../form/planContext.ts';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { ManualReviewRow } from './ManualReviewRow.tsx';
import { QcdManualReviewRow } from './QcdReviewRow.tsx';
import { CONVERSION, reviewPlan } from './testing/reviewPlan.ts';

/**
 * Reads the plan from context, so a save is reflected in the rows. A reviewed conversion has the
 * kind 'rothConversion', which falls to the default branch, and its row leaves the page.
 */
function ReviewRows() {
  const { plan } = usePlan();
  return plan.strategies.retirementActions.map((action) => {
    switch (action.kind) {
      case 'legacyAggregateQcd':
        return <QcdManualReviewRow key={action.actionId} plan={plan} {...action} />;
      case 'legacyAggregateWithdrawal':
      case 'legacyAggregateRothConversion':
        return <ManualReviewRow key={action.actionId} plan={plan} target={action} />;
      default:
        return null;
    }
  });
}

const choose = (label: string, option: string) => page.getByLabelText(label).selectOptions(option);
/**
 * Matches a part of the text, because some expected phrases stand inside longer sentences.
 */
const shown = (text: string) =>
  expect.element(page.getByText(text, { exact: false })).toBeVisible();
const tick = (label: string) => userEvent.click(page.getByLabelText(label));
const save = () => userEvent.click(page.getByRole('button', { name: 'Save reviewed action' }));

test('a conversion is reviewed fact by fact, and its row leaves', async () => {
  const gift = { ...CONVERSION, actionId: 'gift', kind: 'legacyAggregateQcd' };
  const plan = reviewPlan([CONVERSION, { ...gift, legacyField: 'qcdAnnual' }]);
  const open = await openPlan(plan, <ReviewRows />);
  const row = page.getByRole('heading', { name: 'Roth conversion · 2028 · $5.00' });
  await expect.element(row).toBeVisible();
  // Nothing has been chosen yet, so this save must only list what is lacking and keep the row.
  await save();
  await shown('Choose the exact source account.');

  const date = page.getByLabelText('Execution date');
  const source = page.getByLabelText('Source account');
  const confirmation = page.getByLabelText('Assign the full $5.00 to this source');
  await choose('Person', 'Ann (ID ann)');
  await shown('Some source accounts are unavailable for this review.');
  await shown('Choose an execution date on or after 2028-08-31');
  // Shop IRA can be chosen with this date, which is after 2028-08-31. Moving the date to
  // 2028-06-15 rules it out again, so both the source and its confirmation must be cleared.
  await date.fill('2028-09-01');
  await source.selectOptions('Shop IRA (traditional/ira; ID simple)');
  await userEvent.click(confirmation);
  await date.fill('2028-06-15');
  await expect.element(source).toHaveValue('');
  await expect.element(confirmation).not.toBeChecked();
  await source.selectOptions('IRA (traditional/ira; ID ira)');
  await userEvent.click(confirmation);

  await page.getByLabelText('Execution sequence').fill('1');
  await choose('Roth destination account', 'Roth (roth/ira; ID roth)');
  await choose('Conversion tax funding', 'External cash');
  await page.getByLabelText('Tax-funding amount').fill('1.25');
  await tick('I confirm this external cash is available');
  await save();
  await expect.element(row).not.toBeInTheDocument();
  expect(open.issues).toEqual([]);
  // The typed 1.25 dollars must arrive as 125 cents, and the gift in second place must be
  // unchanged.
  expect(open.plan.strategies.retirementActions).toMatchObject([
    { kind: 'rothConversion', personId: 'ann', taxFunding: { amount: 125 } },
    plan.strategies.retirementActions[1],
  ]);
  await shown('source editing is not supported yet. A migrated aggregate QCD carries no donor,');
});
