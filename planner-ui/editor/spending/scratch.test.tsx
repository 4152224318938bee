/*
 * Solves the dollar thresholds of a plan with one cash account through the policy card, then steps
 * the lower success limit by keyboard. The duration, the stored policy and the field's value go to
 * the console.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { SpendingPolicyCard } from './SpendingPolicyCard.tsx';
test('real', async () => {
  const plan = createEmptyPlan();
  const [me] = plan.household.people;
  if (me) { me.dob = '1936-01-01'; me.longevity.planningAge = 97; }
  plan.expenses.baseAnnual = 40_000;
  plan.expenses.spendingPolicy = { mode: 'riskBasedGuardrails' };
  plan.accounts.push({ id: 's', type: 'cash', name: 'S', ownerPersonId: me?.id ?? null, annualReturnPct: null, balance: 300_000, annualContribution: 0 });
  const open = await openPlan(plan, <SpendingPolicyCard />);
  // The clock starts after the plan is open, so rendering it is not counted.
  const t = performance.now();
  await userEvent.click(page.getByRole('button', { name: 'Solve dollar thresholds' }));
  // Waiting for the enabled button makes the measured time include the whole solve.
  await expect.element(page.getByRole('button', { name: 'Re-solve dollar thresholds' })).toBeEnabled();
  console.log(performance.now() - t, JSON.stringify(open.plan.expenses.spendingPolicy));
  // The click gives the field the focus, which the key press needs.
  await userEvent.click(page.getByLabelText('Cut when success falls below'));
  await userEvent.keyboard('{ArrowUp}');
  console.log((page.getByLabelText('Cut when success falls below').element() as HTMLInputElement).value);
});
