import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { PlanName } from './PlanName.tsx';
import { openPlan } from './testing/openPlan.tsx';

const field = page.getByLabelText('Plan name');

test('takes another name letter by letter, from an empty field on', async () => {
  const open = await openPlan(createEmptyPlan({ name: 'Ann' }), <PlanName />);
  await userEvent.clear(field);
  expect(open.plan.name).toBe('My plan');
  await userEvent.type(field, 'Bo');
  expect(open.plan.name).toBe('Bo');
  await userEvent.clear(field);
  await userEvent.tab();
  await expect.element(field).toHaveValue('My plan');
});

test('never cuts a long stored name, but lets it only become shorter', async () => {
  const open = await openPlan(createEmptyPlan({ name: 'a'.repeat(150) }), <PlanName />);
  await expect.element(field).toHaveAttribute('maxlength', '150');
  await field.fill('b'.repeat(130));
  await expect.element(field).toHaveAttribute('maxlength', '150');
  await field.fill('c'.repeat(120));
  await expect.element(field).toHaveAttribute('maxlength', '120');
  expect(open.plan.name).toHaveLength(120);
});
