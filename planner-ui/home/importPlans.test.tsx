import { expect, test } from 'vitest';
import { createEmptyPlan } from '#engine/model/plan.ts';
import type { PlanStore } from '../plans/planStore.ts';
import { importPlans } from './importPlans.ts';

test('gives an id of its own to a plan whose id no address could name', async () => {
  const ids: string[] = [];
  const store: PlanStore = {
    listPlans: async () => [],
    loadPlan: async () => undefined,
    savePlan: async ({ id }) => {
      ids.push(id);
    },
    deletePlan: async () => {},
  };
  const planOf = (id: string) => ({ ...createEmptyPlan(), id, updatedAtIso: 'yesterday' });
  const plans = ['ann', 'a/b', 'example:coast-fire'].map((id) => ({
    plan: planOf(id),
    repairs: [],
  }));
  expect(await importPlans({ ok: true, plans, refusedPlans: [] }, store)).toMatchObject({
    ok: true,
  });
  const uuid = expect.stringMatching(/^[\da-f-]{36}$/);
  expect(ids).toEqual(['ann', uuid, uuid]);
});
