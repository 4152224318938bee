import type { KeptPlan } from '#window-bridge/planCopiesApi.ts';
import {
  deletePlan,
  getKeptPlan,
  getRate,
  listUserPlanSummaries,
  putDraftRecord,
  putPlanRecord,
  putRate,
  summaryOf,
} from './deviceDatabase.ts';
import { planCopies } from './planCopies.ts';
import type { PlanStore } from './planStore.ts';

/**
 * The user's plans on this device, in the window's storage and as copies that the desktop process
 * keeps. A single damaged byte can make the window's storage unreadable, and it refuses changes
 * while the disk is full. So saving succeeds if either place takes the plan, and reading returns
 * the newer version.
 */
export const devicePlanStore: PlanStore = {
  listPlans: () => listUserPlanSummaries().catch(listCopiesInstead),
  loadPlan: async (id) => (await newestVersion(id))?.plan,
  savePlan: (plan) =>
    Promise.any([putPlanRecord(plan), planCopies().keepPlan(summaryOf(plan), plan)]),
  async deletePlan(id) {
    // The copy is deleted first. If only the copy were left, the plan would look lost.
    await planCopies().remove(id);
    await deletePlan(id);
  },
  loadDraft: async (id) => (await newestVersion(id))?.draft,
  saveDraft: (draft) =>
    Promise.any([putDraftRecord(draft), planCopies().keepDraft(summaryOf(draft), draft)]),
  loadRate: getRate,
  keepRate: putRate,
};

async function listCopiesInstead(error: unknown) {
  const copied = await planCopies().list();
  if (copied.length === 0) throw error;
  return copied;
}

async function newestVersion(id: string): Promise<KeptPlan | null> {
  const [stored, copied] = await Promise.allSettled([getKeptPlan(id), planCopies().read(id)]);
  const copy = copied.status === 'fulfilled' ? copied.value : null;
  if (stored.status === 'rejected') {
    if (copy === null) throw stored.reason;
    return copy;
  }
  const isCopyNewer =
    copy !== null && copy.summary.updatedAtIso > (stored.value?.summary.updatedAtIso ?? '');
  return isCopyNewer ? copy : stored.value;
}
