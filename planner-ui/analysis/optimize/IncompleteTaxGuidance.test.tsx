import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { RETIRED_HOUSEHOLDS } from '#engine/projection/testing/retiredHouseholds.ts';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { OptimizePage } from './OptimizePage.tsx';

test('one press answers what a state asks, and brings the schedule', async () => {
  const plan = structuredClone({ ...RETIRED_HOUSEHOLDS.single, origin: 'example' as const });
  plan.household.state = 'WV';
  // With fewer years an answer comes sooner.
  for (const { longevity } of plan.household.people) longevity.planningAge = 76;
  const open = await openPlan(plan, <OptimizePage />);
  await expect.element(page.getByText(/^West Virginia asks for more/)).toBeVisible();

  await userEvent.click(page.getByRole('button', { name: 'Record and try again' }));
  await expect.poll(() => document.activeElement?.textContent).toMatch(/^Your answers are in/);
  const apply = page.getByRole('button', { name: 'Apply', exact: true });
  await expect.poll(() => apply.query()?.matches(':enabled')).toBe(true);
  expect(open.issues).toEqual([]);
  const rows = open.plan.stateTaxFacts.householdYearFacts;
  expect([rows.length, rows[0], rows.at(-1)]).toEqual([
    14,
    {
      year: 2026,
      exemptionDependentCount: 0,
      ownerStateTaxFacts: [{ ownerPersonId: 'ann', westVirginiaEligibleAge65OrDisabled: false }],
    },
    { year: 2039, exemptionDependentCount: 0 },
  ]);
});
