import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { survivalPercentileAge } from '#engine/longevity/survival.ts';
import { createEmptyPlan, type Plan } from '#engine/model/plan.ts';
import { STORAGE_KEYS } from '../../plans/localStore.ts';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { HouseholdSection } from './HouseholdSection.tsx';
import { computeLongevity, DEFAULT_ANSWERS, questionnairePlanningAge } from './longevityModel.ts';
import { loadLongevity, parseTableEdition } from './longevityStore.ts';

beforeEach(() => localStorage.clear());

const press = (name: string | RegExp) => userEvent.click(page.getByRole('button', { name }));
const planningAge = (plan: Plan) => plan.household.people[0]?.longevity;

test('the answers lengthen or shorten what the life table says', () => {
  const answers = { ...DEFAULT_ANSWERS, age: 70, sex: 'female' } as const;
  const average = computeLongevity(answers);
  expect(average.appliedMultiplier).toBe(1);
  expect(average.illustrativePlanningAge).toBe(70 + Math.round(average.baselineRemainingYears));
  const ill = computeLongevity({
    ...answers,
    selfRatedHealth: 'very_poor',
    smoking: 'current_heavy',
    diabetes: 'yes_uncontrolled',
  });
  expect(ill.rawMultiplier).toBeLessThan(ill.appliedMultiplier);
});

test.each([
  { sex: 'male', age: 60 },
  { sex: 'female', age: 60 },
  { sex: 'average', age: 45 },
] as const)('plans to the age that one in four reaches: $sex, $age', ({ sex, age }) => {
  const healthy = computeLongevity({ ...DEFAULT_ANSWERS, age, sex });
  const planned = questionnairePlanningAge(healthy);
  expect(planned).toBe(survivalPercentileAge(age, sex, 25));
  expect(planned).toBeGreaterThan(healthy.illustrativePlanningAge);
  const smoking = computeLongevity({ ...DEFAULT_ANSWERS, age, sex, smoking: 'current_heavy' });
  expect(questionnairePlanningAge(smoking)).toBeLessThan(planned);
});

test('asks nine questions, and offers the answers to the same person only', async () => {
  const plan = createEmptyPlan({ name: 'Ann' });
  const open = await openPlan(plan, <HouseholdSection />);
  await press('Calculate');
  await page.getByLabelText('Age (whole years)').fill('12');
  await expect.element(page.getByRole('button', { name: 'Next' })).toBeDisabled();
  await page.getByLabelText('Age (whole years)').fill('70');
  for (let step = 1; step < 9; step += 1) await press('Next');
  await expect.element(page.getByText('Step 9 of 9')).toBeVisible();
  await press('See results');
  expect(planningAge(open.plan)).toMatchObject({ source: 'model' });

  const subject = { planId: plan.id, personId: plan.household.people[0]?.id ?? '' };
  expect(loadLongevity(subject)).toMatchObject({ answers: { age: 70 } });
  expect(loadLongevity({ ...subject, planId: 'another' })).toBeNull();
  await press('Percentile');
  await userEvent.click(page.getByLabelText('Adjust for questionnaire answers'));
  await press(/^Use age \d+ as the planning age$/);
  expect(planningAge(open.plan)).toMatchObject({
    source: 'percentile',
    percentile: { pct: 25, joint: false, healthMultiplier: 1 },
  });
  await expect
    .element(page.getByText(/had a 25% chance of reaching when picked, health-adjusted/))
    .toBeVisible();
});

test('who smokes plans for fewer years, also by a chance of living so long', async () => {
  const open = await openPlan(createEmptyPlan({ name: 'Ann' }), <HouseholdSection />);
  const agesWhoAnswers = async (smoking: string) => {
    await press('Calculate');
    await page.getByLabelText('Age (whole years)').fill('60');
    for (let step = 1; step < 4; step += 1) await press('Next');
    await userEvent.click(page.getByLabelText(smoking));
    for (let step = 4; step < 9; step += 1) await press('Next');
    await press('See results');
    const byAnswers = planningAge(open.plan)?.planningAge ?? 0;
    await press('Percentile');
    await userEvent.click(page.getByLabelText('Adjust for questionnaire answers'));
    await press(/^Use age \d+ as the planning age$/);
    return [byAnswers, planningAge(open.plan)?.planningAge ?? 0] as const;
  };
  const never = await agesWhoAnswers('Never smoked');
  const heavy = await agesWhoAnswers('Current, more than a pack per day');
  expect(heavy[0]).toBeLessThan(never[0]);
  expect(heavy[1]).toBeLessThan(never[1]);
});

test('takes a record that is not whole for none', () => {
  localStorage.setItem(STORAGE_KEYS.longevity, '{"version":1,"answers":{}}');
  expect(loadLongevity({ planId: 'a', personId: 'b' })).toBeNull();
  expect(parseTableEdition(undefined)).toBeUndefined();
  expect(parseTableEdition({ periodYear: 2023, trusteesReportYear: 2026 })).toEqual({
    periodYear: 2023,
    trusteesReportYear: 2026,
  });
  expect(parseTableEdition('2023')).toMatchObject({ periodYear: 1900 });
});
