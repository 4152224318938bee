/*
 * Checks how edits in the spending policy card change the policy stored in the plan. Each test
 * opens a new plan with `openPolicy`, uses the fields as a user would, and compares the stored
 * policy with the expected one. Several tests also look at what must not change: refused entries
 * stay out of the plan, and settings of a policy that is not chosen now are kept.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { createEmptyPlan, type SpendingPolicy } from '#engine/model/plan.ts';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { SpendingPolicyCard } from './SpendingPolicyCard.tsx';

async function openPolicy(policy?: SpendingPolicy, expenses = {}) {
  const plan = createEmptyPlan();
  // `expenses` is applied last, so a test can add members or replace the base amount.
  Object.assign(plan.expenses, { baseAnnual: 40_000 }, expenses);
  if (policy) plan.expenses.spendingPolicy = policy;
  const open = await openPlan(plan, <SpendingPolicyCard />);
  // A function, because the tests edit the plan after this returns and need the policy as it is at
  // each call.
  return { policy: () => open.plan.expenses.spendingPolicy };
}

const choose = (label: string, option: string) => page.getByLabelText(label).selectOptions(option);

test('keeps what was set under other policies, but for a fixed target', async () => {
  const { policy } = await openPolicy();
  await choose('Spending policy', 'Withdrawal-rate guardrails');
  // Only the mode is stored. Defaults that the fields may show are not written to the plan.
  expect(policy()).toEqual({ mode: 'withdrawalRateGuardrails' });
  await page.getByLabelText('Upper guardrail').fill('130');
  await choose('Spending policy', 'Risk-based guardrails (success band)');
  await expect.element(page.getByLabelText('Upper guardrail')).not.toBeInTheDocument();
  // The 130 has no field under this policy, yet it stays in the plan.
  expect(policy()).toEqual({ mode: 'riskBasedGuardrails', upperGuardrailPct: 130 });
  await choose('Spending policy', 'Fixed target (no guardrails)');
  // A fixed target is stored as no policy at all, so the 130 is lost with it.
  expect(policy()).toBeUndefined();
});

test('keeps guardrails that never hold, and says so at both', async () => {
  const { policy } = await openPolicy({ mode: 'withdrawalRateGuardrails' });
  await page.getByLabelText('Upper guardrail').fill('100');
  await page.getByLabelText('Lower guardrail').fill('100');
  expect(policy()).toMatchObject({ upperGuardrailPct: 100, lowerGuardrailPct: 100 });
  expect(page.getByText(/^The lower guardrail is not below the upper/).all()).toHaveLength(2);
  await page.getByLabelText('Upper guardrail').fill('0');
  await expect.element(page.getByText('Must be more than 0')).toBeVisible();
  await page.getByLabelText('Lower guardrail').fill('');
  // The 0 was refused, so the upper guardrail is still 100, whereas the emptied lower field is
  // stored as 0.
  expect(policy()).toMatchObject({ upperGuardrailPct: 100, lowerGuardrailPct: 0 });
});

test('a new band drops the thresholds of the old one, another step size does not', async () => {
  const solved = {
    mode: 'riskBasedGuardrails',
    lowerBalanceThresholdPct: 60,
    upperBalanceThresholdPct: 140,
    balanceThresholdSeed: 7,
  } as const;
  const { policy } = await openPolicy(solved);
  await page.getByLabelText('Adjustment size').fill('20');
  expect(policy()).toEqual({ ...solved, adjustmentPct: 20 });
  const edge = page.getByLabelText('Cut when success falls below');
  await edge.fill('');
  await expect.element(page.getByText('Enter a value')).toBeVisible();
  await edge.fill('100');
  await expect.element(page.getByText('Must be at most 99')).toBeVisible();
  // Neither the empty field nor the 100 reached the plan, so a refused edge does not cost the user
  // the solved thresholds.
  expect(policy()).toEqual({ ...solved, adjustmentPct: 20 });
  await edge.fill('75');
  // 75 is accepted as a new edge, so both thresholds and their seed are gone, while the step size
  // of 20 stays.
  expect(policy()).toEqual({
    mode: 'riskBasedGuardrails',
    adjustmentPct: 20,
    targetSuccessLowerPct: 75,
  });
});

/**
 * Has no `flexibility`, which makes it a fixed goal. The last case below relies on this: its
 * earliest year has no effect.
 */
const goal = { id: 'g', label: 'Car', year: 2040, amount: 1 };

// The flag is the expected state of the checkbox. A movable goal counts only if it can come before
// its own year, as 2038 does for 2040. A latest year of 2042 only lets it wait.
test.each([
  ['nothing to raise', {}, false],
  ['ideal spending', { idealAnnual: 5_000 }, true],
  [
    'a goal that may come early',
    { oneTimeGoals: [{ ...goal, flexibility: 'movable', earliestYear: 2038 }] },
    true,
  ],
  [
    'a goal that may only wait',
    { oneTimeGoals: [{ ...goal, flexibility: 'movable', latestYear: 2042 }] },
    false,
  ],
  ['a fixed goal', { oneTimeGoals: [{ ...goal, earliestYear: 2038 }] }, false],
])('upside raises with %s, until they are set', async (_, expenses, isOn) => {
  const { policy } = await openPolicy({ mode: 'withdrawalRateGuardrails' }, expenses);
  const raises = page.getByLabelText('Allow upside raises');
  expect((raises.element() as HTMLInputElement).checked).toBe(isOn);
  // The checkbox shows a state derived from the expenses, and showing it stores nothing. Only the
  // click below writes a value.
  expect(policy()).toEqual({ mode: 'withdrawalRateGuardrails' });
  await userEvent.click(raises);
  expect(policy()).toEqual({ mode: 'withdrawalRateGuardrails', allowRaisesAboveTarget: !isOn });
});

test('asks only for what the source of expected returns needs, and keeps the rest', async () => {
  const { policy } = await openPolicy({ mode: 'abw' });
  await page.getByLabelText('Spending tilt').fill('-1');
  // The first edit creates `abw`, and the return source is written along with the tilt.
  expect(policy()?.abw).toEqual({ returnSource: 'fixed', tiltPct: -1 });
  await page.getByLabelText('Expected real return').fill('13');
  await expect.element(page.getByText('Must be at most 12')).toBeVisible();
  await choose('Expected return source', 'CAPE earnings yield (valuation-aware)');
  await page.getByLabelText('Starting CAPE').fill('30');
  await choose('Expected return source', 'TIPS real yield (most conservative)');
  await expect.element(page.getByLabelText('Starting CAPE')).not.toBeInTheDocument();
  await expect.element(page.getByLabelText('Real bond/TIPS yield')).toHaveValue(2);
  // The starting CAPE is kept although its field is gone. The refused 13 was never stored, and the
  // yield of 2 is only shown, not written.
  expect(policy()?.abw).toEqual({ returnSource: 'tips', tiltPct: -1, startingCape: 30 });
});

test('the preset replaces all of the policy', async () => {
  // Starts with settings that belong to other policies and sources, to show that the preset does
  // not merge with them.
  const { policy } = await openPolicy({
    mode: 'abw',
    targetSuccessLowerPct: 60,
    lowerBalanceThresholdPct: 50,
    abw: { returnSource: 'cape', startingCape: 30 },
  });
  await userEvent.click(page.getByText('Apply the VPW preset'));
  expect(policy()).toEqual({
    mode: 'abw',
    abw: { returnSource: 'fixed', fixedRealReturnPct: 3.8, horizon: 'planningAge', tiltPct: 0 },
  });
});
