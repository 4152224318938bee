import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { createEmptyPlan, type Plan } from '#engine/model/plan.ts';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { newPartner } from '../household/householdChanges.ts';
import { CareEvents } from './CareEvents.tsx';
import {
  careEventTitles,
  duplicateCareEvents,
  firstCareYear,
  nextCareEvent,
} from './careEvents.ts';

const ALL_START_AGES = Array.from({ length: 71 }, (_, index) => 40 + index);

function planWithCare(startAges: readonly number[], personId?: string): Plan {
  const plan = createEmptyPlan();
  const me = plan.household.people[0]?.id ?? '';
  plan.careEvents = startAges.map((startAge, index) => ({
    id: `care-${index}`,
    personId: personId ?? me,
    startAge,
    durationYears: 3,
    annualCost: 0,
  }));
  return plan;
}

test('plans care for whoever has none yet, at an age that is free', () => {
  const startAgeAfter = (...taken: number[]) => nextCareEvent(planWithCare(taken))?.startAge;
  expect(startAgeAfter()).toBe(85);
  expect(startAgeAfter(85, 86)).toBe(87);
  expect(startAgeAfter(...ALL_START_AGES.slice(45))).toBe(84);
  const plan = planWithCare(ALL_START_AGES);
  expect(nextCareEvent(plan)).toBeNull();
  const partner = newPartner();
  plan.household.people.push(partner);
  expect(nextCareEvent(plan)).toEqual({ personId: partner.id, startAge: 85 });
});

test('adds a care event, whose cost is still to be entered', async () => {
  const open = await openPlan(planWithCare([]), <CareEvents />);
  await userEvent.click(page.getByRole('button', { name: '+ Care event' }));
  await expect.element(page.getByLabelText('Who needs care')).toHaveFocus();
  await page.getByLabelText("Annual cost (today's $)").fill('95,000');
  expect(open.issues).toEqual([]);
  expect(open.plan.careEvents).toMatchObject([
    { startAge: 85, durationYears: 3, annualCost: 95_000 },
  ]);
});

test('says what care costs in its first year, also beside other care', async () => {
  const plan = planWithCare([85, 87]);
  const [me] = plan.household.people;
  const [early, late] = plan.careEvents;
  if (!me || !early || !late) throw new Error('The plan has lost its care');
  Object.assign(me, { dob: '1960-02-01', longevity: { planningAge: 95, source: 'manual' } });
  Object.assign(plan.assumptions, { inflationPct: 2, healthcareExtraInflationPct: 3 });
  Object.assign(early, { annualCost: 40_000 });
  Object.assign(late, { annualCost: 100_000 });
  const { years } = projectPlan(plan, { startYear: 2026 }).result;
  const growth = (1.05 / 1.02) ** (2047 - 2026);
  const care = firstCareYear(late, plan.careEvents, years);
  expect(care?.year).toBe(2047);
  expect(care?.cost).toBeCloseTo(100_000 * growth, 2);
  expect(firstCareYear({ ...late, startAge: 96 }, plan.careEvents, years)).toBeNull();

  await openPlan(plan, <CareEvents />);
  await expect.element(page.getByText(/^In 2047 that is \$/)).toBeVisible();
});

// Seventy-one rows of fields take a busy machine a while.
test('adds no care event once every start age is taken', { timeout: 30_000 }, async () => {
  await openPlan(planWithCare(ALL_START_AGES), <CareEvents />);
  const add = page.getByText('+ Care event');
  await expect.element(add).toBeDisabled();
  await expect
    .element(add)
    .toHaveAttribute('title', 'Every start age a care event can have is already taken.');
});

test('warns of care that starts more than once at the same age', async () => {
  const plan = planWithCare([85, 90, 85, 85]);
  const open = await openPlan(plan, <CareEvents />);
  const warning = (text: string) => expect.element(page.getByText(text)).toBeVisible();
  await warning(
    'Me has 3 care events starting at age 85. All 3 count toward the care cost the stress test prices when it runs; remove the extras if they were added by mistake.',
  );
  await userEvent.click(page.getByRole('button', { name: 'Remove care event Me · age 85 (2)' }));
  await warning(
    'Me has 2 care events starting at age 85. All 2 count toward the care cost the stress test prices when it runs; remove the extra if it was added by mistake.',
  );
  expect(open.plan.careEvents.map(({ id }) => id)).toEqual(['care-0', 'care-1', 'care-3']);
});

test('bears with care of somebody who is not in the household', () => {
  const plan = planWithCare([85, 85], 'nobody');
  expect(careEventTitles(plan)).toEqual(['Care · age 85 (1)', 'Care · age 85 (2)']);
  expect(duplicateCareEvents(plan)).toEqual([
    { personId: 'nobody', name: 'This person', startAge: 85, count: 2 },
  ]);
});
