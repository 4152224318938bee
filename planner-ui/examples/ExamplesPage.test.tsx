/*
 * Runs the example library in a browser against the device database, with a focus on edited
 * copies: opening or saving an example must not replace one unless the user says so. `open` mounts
 * the page and returns a function that reads the current address, `edited` stores a changed copy,
 * and `storedName` tells which version the database holds afterwards.
 */
import { createMemoryRouter, RouterProvider } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { Plan } from '#engine/model/plan.ts';
import { render } from '../kit/renderForTest.tsx';
import { db, getPlanRecord, listUserPlanSummaries } from '../plans/deviceDatabase.ts';
import { loadPlan } from '../plans/planStore.ts';
import { emptyDeviceDatabase } from '../plans/testing/emptyDeviceDatabase.ts';
import { exampleStorageId, saveFreshDemo } from './demoRecords.ts';
import { ExamplesPage } from './ExamplesPage.tsx';
import { earlyCareerMatch } from './households/earlyCareerMatch.ts';

const { title } = earlyCareerMatch;
const id = exampleStorageId(earlyCareerMatch.id);
const storedName = async () => ((await getPlanRecord(id)) as Plan | undefined)?.name;

// Both stores outlive a test: the database holds opened examples, and the local storage remembers
// whether the list was expanded.
beforeEach(async () => {
  localStorage.clear();
  await emptyDeviceDatabase();
});

/**
 * The catch-all route renders nothing, so a test can follow a navigation without mounting the
 * planner. The result is a function because the address changes after the call.
 */
function open() {
  const router = createMemoryRouter([
    { path: '/', element: <ExamplesPage /> },
    { path: '*', element: null },
  ]);
  render(<RouterProvider router={router} />);
  return () => router.state.location.pathname;
}

/** Stores a changed copy of the example, as if somebody had opened and edited it. */
async function edited() {
  // Goes through the regular way of storing an example first, so that the edited copy is a
  // complete plan that differs only in its name.
  const fresh = await saveFreshDemo(earlyCareerMatch);
  if (!fresh.ok) throw new Error(fresh.issues.join('; '));
  const plans = (await db()).transaction('plans', 'readwrite').objectStore('plans');
  plans.put({ ...fresh.plan, name: 'Edited' });
}

const press = (name: string | RegExp) => userEvent.click(page.getByRole('button', { name }));

test('opens an example at once, and asks when there is an edited copy', async () => {
  let address = open();
  await press(`Open ${title}`);
  await expect.poll(address).toBe(`/plan/${id}/results`);

  await edited();
  // Starts again from `/`, since the first press has already left the page.
  address = open();
  await press(`Open ${title}`);
  await press('Cancel');
  expect(address()).toBe('/');
  await press(`Open ${title}`);
  await press(/^Open my version/);
  await expect.poll(address).toBe(`/plan/${id}/results`);
  // The name tells the versions apart: "Edited" has survived here, and the example's own title
  // returns once a fresh copy is loaded.
  expect(await storedName()).toBe('Edited');

  address = open();
  await press(`Open ${title}`);
  await press(/^Load a fresh copy/);
  await expect.poll(address).toBe(`/plan/${id}/results`);
  expect(await storedName()).toBe(title);
});

test('saves an example as it was made, but not over an edited copy unasked', async () => {
  await edited();
  const address = open();
  await press(`Save to my plans: ${title}`);
  await press('Cancel');
  expect(await storedName()).toBe('Edited');
  // Cancelling must have no effect on either side: the edited copy stays, and no user plan
  // appears.
  expect(await listUserPlanSummaries()).toEqual([]);

  await press(`Save to my plans: ${title}`);
  await press('Save as it was made');
  await expect.poll(address).toMatch(/^\/plan\/[^:]+\/results$/);
  const [saved] = await listUserPlanSummaries();
  expect(saved).toMatchObject({ name: title, origin: 'user' });
  // Saving also removes the example's stored copy, so the edited version is gone from under its
  // id.
  expect(await getPlanRecord(id)).toBeUndefined();
});

test('replaces no copy unasked that only a newer version can read', async () => {
  await edited();
  const plans = (await db()).transaction('plans', 'readwrite').objectStore('plans');
  // Overwrites the edited copy with a record that `loadPlan` refuses. Opening it must end in a
  // notice and leave the record in place.
  plans.put({ id, name: 'Newer', schemaVersion: 99 });
  open();
  await press(`Open ${title}`);
  await press(/^Open my version/);
  await expect.element(page.getByText('demo not found')).toBeVisible();
  expect(await loadPlan(id)).toMatchObject({ ok: false });
  expect(await storedName()).toBe('Newer');
});

test('shows the other examples on request, and remembers it', async () => {
  open();
  // Each card has one heading of level 3, and the page's own headings are of levels 1 and 2, so
  // counting these counts the cards.
  const cards = page.getByRole('heading', { level: 3 });
  await expect.element(cards).toHaveLength(3);
  await press('Show all 29 examples');
  await expect.element(cards).toHaveLength(29);
  // Mounts the page anew, without a press on the button, so the 29 cards can only come from the
  // remembered choice.
  open();
  await expect.element(cards).toHaveLength(29);
  await press('Show fewer examples');
  await expect.element(page.getByText('Showing 3 featured examples.')).toBeInTheDocument();
});
