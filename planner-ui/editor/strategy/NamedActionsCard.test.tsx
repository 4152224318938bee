import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { reviewPlan } from '../retirement-actions/testing/reviewPlan.ts';
import { NamedActionsCard } from './NamedActionsCard.tsx';
import { requiredTaxWithdrawals } from './requiredTaxWithdrawals.ts';

const action = (
  kind: string,
  sourceAccountId: string,
  requestedAmount: number,
  members: object,
) => ({
  actionId: kind,
  kind,
  year: 2028,
  executionDate: '2028-06-30',
  personId: 'ann',
  provenance: { source: 'manual' },
  requestedAmount,
  allocations: [{ allocationId: `${kind} part`, sourceAccountId, requestedAmount }],
  ...members,
});

/** A plan in which Ann converts savings, with a withdrawal for the tax. */
const converting = (taxCents: number, convertedCents = 100_000_00) =>
  reviewPlan([
    action('rothConversion', 'ira', convertedCents, {
      executionSequence: 1,
      destinationRothAccountId: 'roth',
      taxFunding: { kind: 'linkedWithdrawal', withdrawalActionId: 'ordinaryWithdrawal' },
    }),
    action('ordinaryWithdrawal', 'cash', taxCents, {
      executionSequence: 2,
      purpose: { kind: 'taxPayment', referenceId: 'rothConversion' },
    }),
  ]);

test('a withdrawal that does not pay its conversion’s tax is told what it has to be', async () => {
  await openPlan(converting(1_00), <NamedActionsCard />);
  const notice = page.getByText(/the withdrawal must be exactly/i);
  const [, dollars, cents] =
    /\$([\d,]+)\.(\d\d)/.exec(notice.element().textContent ?? '') ?? expect.fail('no amount');
  const required = Number(`${dollars?.replaceAll(',', '')}${cents}`);
  expect(required).toBeGreaterThan(100_00);

  expect(requiredTaxWithdrawals(converting(required), 2026).size).toBe(0);
});

test('a conversion without a tax is said to need no withdrawal', async () => {
  await openPlan(converting(1_00, 1_000_00), <NamedActionsCard />);
  await expect.element(page.getByText(/there is nothing to withdraw for/)).toBeVisible();
});

test('what the projection does not carry out is told why', async () => {
  const tooLarge = action('rothConversion', 'ira', 900_000_00, {
    executionSequence: 1,
    destinationRothAccountId: 'roth',
    taxFunding: { kind: 'noneExpected' },
  });
  await openPlan(reviewPlan([tooLarge]), <NamedActionsCard />);
  await expect
    .element(
      page.getByText(/^This does not take place as recorded\. The source account holds less/),
    )
    .toBeVisible();
});

test('removing many names two of them', async () => {
  const recorded = ['a', 'b', 'c', 'd', 'e'].map((actionId, place) =>
    action('ordinaryWithdrawal', 'cash', 1_000_00, {
      actionId,
      executionSequence: place + 1,
      purpose: { kind: 'spending' },
    }),
  );
  const open = await openPlan(reviewPlan(recorded), <NamedActionsCard />);
  await userEvent.click(page.getByRole('button', { name: 'Remove all' }));
  const dialog = page.getByRole('dialog', { name: 'Remove 5 actions?' });
  await expect.element(dialog.getByText(/^[^;]+; [^;]+; and 3 more\.$/)).toBeVisible();
  await userEvent.click(dialog.getByRole('button', { name: 'Remove' }));
  expect(open.plan.strategies.retirementActions).toEqual([]);
});
