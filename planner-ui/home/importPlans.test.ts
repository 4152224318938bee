import { expect, test } from 'vitest';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { MemoryPlanStore } from '../plans/testing/memoryPlanStore.ts';
import { importPlans } from './importPlans.ts';

test('gives an id of its own to a plan whose id no address could name', async () => {
  const store = new MemoryPlanStore();
  const planOf = (id: string) => ({ ...createEmptyPlan(), id, updatedAtIso: 'yesterday' });
  const plans = ['ann', 'a/b', 'example:coast-fire'].map((id) => ({
    plan: planOf(id),
    repairs: [],
  }));
  expect(await importPlans({ ok: true, plans, refusedPlans: [] }, store)).toMatchObject({
    ok: true,
  });
  const uuid = expect.stringMatching(/^[\da-f-]{36}$/);
  expect([...store.plans.keys()]).toEqual(['ann', uuid, uuid]);
});
