/*
 * Checks that an edited example can become the user's own plan. The first attempt fails and must
 * keep the edits, and the second must move them into the copy.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { Plan } from '#engine/model/plan.ts';
import { stampDemo } from '../examples/demoRecords.ts';
import { coastFire } from '../examples/households/coastFire.ts';
import { getPlanRecord } from '../plans/deviceDatabase.ts';
import { ExamplePreviewBanner } from './ExampleBanner.tsx';
import { PlanName } from './PlanName.tsx';
import { openPlan } from './testing/openPlan.tsx';

test('lets edits go with a copy of the example, and keeps them where none can be stored', async () => {
  const example = stampDemo(coastFire);
  const save = page.getByRole('button', { name: 'Save to my plans' });
  const savePlan = vi.fn<(plan: Plan) => Promise<void>>();
  // Only the first save is rejected. After that the mock returns undefined, which counts as saved.
  savePlan.mockRejectedValueOnce(new Error('Disk full'));
  const screen = (
    <>
      <ExamplePreviewBanner />
      <PlanName />
    </>
  );
  await openPlan(example, screen, savePlan);
  await expect
    .element(page.getByText(/^You're viewing an example. This example is set in 2026/))
    .toBeVisible();
  await page.getByLabelText('Plan name').fill('Mine');
  await userEvent.click(save);
  await expect
    .element(page.getByText('Could not save: The plan store could not save the converted plan.'))
    .toBeVisible();
  await userEvent.keyboard('{Escape}');
  // The edit is still stored under the example's own id after the failure.
  await expect.poll(() => getPlanRecord(example.id)).toMatchObject({ name: 'Mine' });

  await userEvent.click(save);
  // The edits live in the copy now, so the example's record must be gone from the device.
  await expect.poll(() => getPlanRecord(example.id)).toBeUndefined();
  expect(savePlan.mock.lastCall?.[0]).toMatchObject({
    name: 'Mine',
    origin: 'user',
    exampleSourceId: 'coast-fire',
  });
});
