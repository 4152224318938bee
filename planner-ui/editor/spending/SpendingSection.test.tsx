/*
 * Runs the whole spending section in a browser and checks the plan behind it as well as the page.
 * Each test opens a plan with `openPlan`, most of them then act through visible labels, and
 * `open.plan` and `open.issues` are read again after the edits. The steps within a test build on
 * each other, so their order matters: later expectations rest on values entered earlier.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { createEmptyPlan, type Plan } from '#engine/model/plan.ts';
import { exampleOf } from '../../examples/testing/exampleOf.ts';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { addPartner, newPartner } from '../household/householdChanges.ts';
import { SpendingSection } from './SpendingSection.tsx';

const press = (name: string) => userEvent.click(page.getByRole('button', { name }));
const field = (label: string) => page.getByLabelText(label);

/**
 * Leaves out `phasesAgeOf`, so the test of the shapes can show that choosing one fills it in with
 * the first person.
 */
function couple(): Plan {
  const plan = createEmptyPlan();
  addPartner(plan, newPartner());
  delete plan.expenses.phasesAgeOf;
  return plan;
}

test('takes what a year costs, and leaves out what is blank', async () => {
  const open = await openPlan(couple(), <SpendingSection />);
  await expect.element(page.getByText(/^Nothing is spent yet/)).toBeVisible();
  // The field understands the short form: `60k` is expected in the plan as 60,000 below.
  await field('Baseline annual spending').fill('60k');
  await field("Required floor (today's $)").fill('70000');
  await expect
    .element(page.getByRole('list', { name: 'Fix these to store the plan' }))
    .toHaveTextContent(
      "Spending: Required floor (today's $): required annual spending cannot exceed baseline (target) annual spending",
    );
  // A floor of 70,000 lies above the baseline of 60,000 and is reported. At 45,000 it fits, and
  // the list of issues is empty again.
  await field("Required floor (today's $)").fill('45000');
  await field('Survivor spending').fill('70');
  expect(open.issues).toEqual([]);
  expect(open.plan.expenses).toMatchObject({
    baseAnnual: 60_000,
    requiredAnnual: 45_000,
    survivorSpendingPct: 70,
  });
  await field("Required floor (today's $)").fill('');
  // Blank must remove the member. A stored null or 0 would fail here.
  expect(open.plan.expenses).not.toHaveProperty('requiredAnnual');
});

test('shapes the spending of a couple by the age of one of them', async () => {
  const plan = couple();
  const [me, partner] = plan.household.people;
  const open = await openPlan(plan, <SpendingSection />);
  await press('Smile: average retiree (−10% at 75, −20% at 85)');
  expect(open.plan.expenses).toMatchObject({ phasesAgeOf: me?.id, phases: { length: 2 } });
  await userEvent.click(page.getByText('Your own shape'));
  await press('+ Phase');
  await expect.element(field('From age, phase 3')).toHaveFocus();
  // The smile has two phases, so the added one has index 2. It follows them at age 90 with a
  // multiplier of 1.
  expect(open.plan.expenses.phases[2]).toEqual({ fromAge: 90, multiplier: 1 });
  await field('Ages follow').selectOptions('Partner');
  await expect.element(page.getByText(/can follow Partner's age/)).toBeVisible();
  await field('Yearly change').fill('2');
  await press('Apply');
  // Apply has replaced all three phases. At 2% a year, five years give 1.02⁵ ≈ 1.104 and ten give
  // 1.02¹⁰ ≈ 1.219, which match the 1.1 here and the 1.22 below when rounded to two places.
  expect(open.plan.expenses.phases[0]).toEqual({ fromAge: 70, multiplier: 1.1 });
  // Replacing the phases must not reset the person chosen before.
  expect(open.plan.expenses.phasesAgeOf).toBe(partner?.id);
  // If a phase is removed, the message about its invalid age disappears, too.
  await field('From age, phase 1').fill('300');
  await press('Remove phase 1');
  // The phase from 75 has moved to the first place, so the row that held the invalid age now shows
  // another phase.
  expect(open.plan.expenses.phases[0]).toEqual({ fromAge: 75, multiplier: 1.22 });
  await expect.element(page.getByText(/^Not kept/)).not.toBeInTheDocument();
  // A blank change counts as 0, and a change of 0 yields no phases at all instead of phases with a
  // multiplier of 1.
  await field('Yearly change').fill('');
  await press('Apply');
  expect(open.plan.expenses.phases).toEqual([]);
  expect(open.issues).toEqual([]);
});

test('moves the years of a goal with it, and forgets them once it is fixed', async () => {
  const open = await openPlan(createEmptyPlan(), <SpendingSection />);
  const goal = () => open.plan.expenses.oneTimeGoals[0];
  await press('+ Goal');
  await expect.element(field('Label')).toHaveFocus();
  // The id is taken from the goal itself, as it is not known beforehand. The comparison covers the
  // whole goal, so a new one may hold no other settings yet.
  const fresh = { id: goal()?.id, label: 'Goal', year: new Date().getFullYear() + 1, amount: 0 };
  expect(goal()).toEqual(fresh);
  await field('Label').fill('');
  await userEvent.type(field('Label'), 'Roof');
  await field('Year').fill('2040');
  await userEvent.click(page.getByText('How firm it is'));
  await field('Layer').selectOptions('Ideal');
  await field('Flexibility').selectOptions('Movable');
  await field('Earliest year').fill('2038');
  await field('Latest year').fill('2042');
  await userEvent.click(field('Allow partial funding'));
  await field('Year').fill('2045');
  // Moving the goal from 2040 to 2045 shifts its window by the same five years: 2038 becomes 2043
  // and 2042 becomes 2047. The 50 in `minFundingPct` comes with allowing partial funding, as no
  // step enters it.
  expect(goal()).toEqual({
    ...fresh,
    label: 'Roof',
    year: 2045,
    classification: 'ideal',
    flexibility: 'movable',
    earliestYear: 2043,
    latestYear: 2047,
    allowPartialFunding: true,
    minFundingPct: 50,
  });
  await field('Flexibility').selectOptions('Fixed');
  await field('Layer').selectOptions('Target');
  // Back at fixed and target, the window, the partial funding and the layer are gone. Only the
  // label and the year still differ from the new goal.
  expect(goal()).toEqual({ ...fresh, label: 'Roof', year: 2045 });
  await press('Remove Roof');
  expect(open.plan.expenses.oneTimeGoals).toEqual([]);
});

test('asks for relief from surcharges only while some is wanted', async () => {
  const open = await openPlan(createEmptyPlan(), <SpendingSection />);
  await userEvent.click(page.getByText('Lower Medicare surcharges after a life event'));
  await userEvent.click(field('SSA-44 retirement relief'));
  // Ticking one box stores both flags. Once neither is wanted, the whole member must go, as the
  // last check shows.
  expect(open.plan.expenses.healthcare.ssa44).toEqual({
    survivorYears: false,
    retirementYears: true,
  });
  await userEvent.click(field('SSA-44 retirement relief'));
  expect(open.plan.expenses.healthcare).not.toHaveProperty('ssa44');
});

test('takes no edit while the plan may only be read', async () => {
  const plan = exampleOf('example-couple');
  await openPlan(
    plan,
    <fieldset disabled>
      <SpendingSection />
    </fieldset>,
  );
  // Makes sure that there are fields at all. On an empty page the next check would pass without
  // proving anything.
  expect(document.querySelectorAll('fieldset [data-path]')).not.toHaveLength(0);
  expect(document.querySelectorAll('fieldset :enabled:is(button, input, select)')).toHaveLength(0);
});

test('says what insurance before 65 costs while somebody works, and only then', async () => {
  const plan = couple();
  const [me, partner] = plan.household.people;
  if (!me || !partner) throw new Error('A couple are two');
  const year = new Date().getFullYear();
  // One person turns 65 in April of the current year and the other turns 60. At 1,000 a month that
  // gives three months before 65 for the first and twelve for the second, so 15 × 1,000 = 15,000,
  // the amount in the notice.
  me.dob = `${year - 65}-04-10`;
  // Retiring at 66 keeps the partner at work this year, and the wages below belong to the partner.
  Object.assign(partner, { dob: `${year - 60}-04-10`, retirementAge: 66 });
  const wages = { type: 'wages', id: 'job', personId: partner.id, annualGross: 50_000 } as const;
  plan.incomes = [{ ...wages, endAge: null, realGrowthPct: 0 }];
  plan.expenses.healthcare.pre65MonthlyPremiumPerPerson = 1_000;
  const open = await openPlan(plan, <SpendingSection />);
  const notice = page.getByText(
    /^Your plan pays \$15,000 for this in \d+ already, while you work\./,
  );
  await expect.element(notice).toBeVisible();
  // Without wages nobody works any more, so the notice has to go although ages and premium are
  // unchanged.
  open.context?.update((draft) => {
    draft.incomes = [];
  });
  await expect.element(notice).not.toBeInTheDocument();
});
