/*
 * Checks the stress test's figures and sentences against sums that can be done by hand, and when
 * the panel pauses or disappears. `planWithCare` removes everything that would blur the sums:
 * inflation, returns and a waiting period. What remains is care of 2 × $50,000, so $100k, less
 * whatever the policies of a case pay. The whole section is rendered, so that editing a field or
 * removing a care event is seen to reach the panel.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { createEmptyPlan, type LtcPolicy, type Plan } from '#engine/model/plan.ts';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { InsuranceSection } from './InsuranceSection.tsx';
import { makeInsurance } from './policyDefaults.ts';

/** Care for two years at $50,000 each, paid from cash that neither grows nor loses value. */
function planWithCare(...policies: readonly Partial<LtcPolicy>[]): Plan {
  const plan = createEmptyPlan();
  // Projections of example plans start in a fixed year, whenever the test runs.
  plan.origin = 'example';
  const personId = plan.household.people[0]?.id ?? '';
  // Without inflation, the amounts entered and the amounts in the results can be compared
  // directly.
  Object.assign(plan.assumptions, { inflationPct: 0, healthcareExtraInflationPct: 0 });
  // Large enough to pay for the care in full, so the shock is not cut short by money running out.
  plan.accounts.push({
    id: 'cash',
    type: 'cash',
    name: 'Cash',
    ownerPersonId: personId,
    annualReturnPct: 0,
    balance: 2_000_000,
    annualContribution: 0,
  });
  plan.careEvents.push({
    id: 'care',
    personId,
    startAge: 85,
    durationYears: 2,
    annualCost: 50_000,
  });
  // The policy of a case is spread last, so it can override the two settings before it, as the one
  // with premiums until age 60 does.
  plan.insurance = policies.map((policy) => ({
    ...makeInsurance('ltc', personId),
    ...{ premiumMode: 'paidUp', eliminationPeriodDays: 0, ...policy },
  })) as Plan['insurance'];
  return plan;
}

/**
 * Matches the start of the sentence, which is the same in each outcome.
 */
const verdict = page.getByText(/^Unprotected/);
const panel = page.getByRole('region', { name: 'LTC stress test', exact: true });

// $2,000 a month for 24 months is $48k; two policies at $1,000 each must add up to the same, with
// plural wording. The last case has premiums that exceed the benefits, which selects the opposite
// sentence.
test.each([
  {
    policies: [],
    says: 'You have no LTC policy to offset it.',
  },
  {
    policies: [{ benefitMonthly: 2_000 }],
    says: 'Your LTC policy improves the outcome by $48k, net of its premiums.',
  },
  {
    policies: [{ benefitMonthly: 1_000 }, { benefitMonthly: 1_000 }],
    says: 'Your LTC policies improve the outcome by $48k, net of their premiums.',
  },
  {
    policies: [{ annualPremium: 5_000, premiumMode: 'untilAge', premiumEndAge: 60 }],
    says: "Here the policy's lifetime premiums outweigh its benefits by $20k.",
  },
] as const)('prices care and what insures against it: $says', async ({ policies, says }) => {
  await openPlan(planWithCare(...policies), <InsuranceSection />);
  await expect
    .element(verdict)
    .toHaveTextContent(`Unprotected, the care episode would cost your estate $100k. ${says}`);
  await expect
    .element(page.getByRole('row', { name: /^Care, insured/ }).getByText('full plan'))
    .toBeVisible();
});

test('rests while the plan has an issue, and without care', async () => {
  const open = await openPlan(planWithCare({}), <InsuranceSection />);
  // Changes the plan directly, because the field for spending is not in this section.
  const spend = (baseAnnual: number) =>
    open.context?.update(({ expenses }) => {
      expenses.baseAnnual = baseAnnual;
    });
  // Negative spending is an issue elsewhere in the plan, which must pause the panel just as one in
  // the insurance fields would.
  spend(-1);
  await expect.element(panel.getByText(/^Paused while the plan has an issue to fix/)).toBeVisible();
  await expect.element(verdict).not.toBeInTheDocument();
  spend(0);
  // 24 months at $4,000 make $96k, which stays below the $100k that the care costs.
  await page.getByLabelText('Monthly benefit').fill('4000');
  await expect.element(page.getByText('$96k')).toBeVisible();
  // This is the only care event, so the panel goes away entirely instead of pausing.
  await page.getByRole('button', { name: 'Remove care event Me · age 85' }).click();
  expect(open.plan.careEvents).toEqual([]);
  await expect.element(panel).not.toBeInTheDocument();
});
