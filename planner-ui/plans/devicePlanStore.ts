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
 * The user's plans on this device. One damaged byte can cost the window's storage all of them, and a
 * full disk keeps it from taking more, so the desktop process keeps a copy of each. What one of the
 * two holds is stored, and the newer version is the one that is read.
 */
export const devicePlanStore: PlanStore = {
  listPlans: () => listUserPlanSummaries().catch(listCopiesInstead),
  loadPlan: async (id) => (await newestVersion(id))?.plan,
  savePlan: (plan) =>
    Promise.any([putPlanRecord(plan), planCopies().keepPlan(summaryOf(plan), plan)]),
  async deletePlan(id) {
    // A copy that outlived its plan would look like one that was lost.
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
