import { newestFirst, type PlanSummary } from './deviceDatabase.ts';
import type { PlanStore } from './planStore.ts';

export async function listPlansVia(store: PlanStore): Promise<readonly PlanSummary[]> {
  return newestFirst(await store.listPlans());
}
