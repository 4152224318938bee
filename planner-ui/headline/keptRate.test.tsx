import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createEmptyPlan, type Plan } from '#engine/model/plan.ts';
import { devicePlanStore } from '../plans/devicePlanStore.ts';
import { loadPlanVia, savePlanVia } from '../plans/planStore.ts';
import { emptyDeviceDatabase } from '../plans/testing/emptyDeviceDatabase.ts';
import { keepRate, keptRate, recallRate } from './keptRate.ts';

let plan: Plan;
const found = { rate: 0.8, pathCount: 1_000, startYear: 2026 };

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 5, 1) });
  await emptyDeviceDatabase();
  plan = createEmptyPlan({ name: 'Ann' });
  await savePlanVia(devicePlanStore, plan);
  keepRate(plan, found, devicePlanStore);
  await expect.poll(() => devicePlanStore.loadRate?.(plan.id)).toBeTruthy();
});
afterEach(() => vi.useRealTimers());

async function openedAgain(): Promise<Plan> {
  const load = await loadPlanVia(devicePlanStore, plan.id);
  if (!load.ok) throw new Error(load.reason);
  await recallRate(load.plan, devicePlanStore);
  return load.plan;
}

test('a plan that was only stored again still has its rate', async () => {
  vi.setSystemTime(new Date(2026, 6, 1));
  await savePlanVia(devicePlanStore, plan);
  expect(keptRate(await openedAgain(), 2026)).toEqual(found);
});

test('a changed plan has none', async () => {
  const { expenses } = plan;
  await savePlanVia(devicePlanStore, {
    ...plan,
    expenses: { ...expenses, baseAnnual: expenses.baseAnnual + 1 },
  });
  expect(keptRate(await openedAgain(), 2026)).toBeNull();
});

test('in another year it has none', async () => {
  const openSinceLastYear = await openedAgain();
  expect(keptRate(openSinceLastYear, 2027)).toBeNull();
  vi.setSystemTime(new Date(2027, 0, 1));
  expect(keptRate(await openedAgain(), 2027)).toBeNull();
});

test('a rate goes with its plan, and comes too late for one that is gone', async () => {
  await devicePlanStore.deletePlan(plan.id);
  expect(await devicePlanStore.loadRate?.(plan.id)).toBeUndefined();
  await devicePlanStore.keepRate?.(plan.id, { question: '', rate: 1, pathCount: 1 });
  expect(await devicePlanStore.loadRate?.(plan.id)).toBeUndefined();
});
