import type { Plan } from '#engine/model/plan.ts';
import type { KeptRate } from '#window-bridge/library/clientsAndPlansApi.ts';
import type { PlanStore } from '../planStore.ts';

/** Keeps plans for as long as a test runs. */
export class MemoryPlanStore implements PlanStore {
  readonly plans = new Map<string, unknown>();
  readonly drafts = new Map<string, unknown>();
  readonly rates = new Map<string, KeptRate>();

  listPlans: PlanStore['listPlans'] = async () => [];
  loadPlan: PlanStore['loadPlan'] = async (id) => this.plans.get(id);
  savePlan = async (plan: Plan): Promise<void> => {
    this.plans.set(plan.id, plan);
    this.drafts.delete(plan.id);
  };
  deletePlan = async (id: string): Promise<void> => {
    this.plans.delete(id);
    this.drafts.delete(id);
  };
  loadDraft = async (id: string): Promise<unknown> => this.drafts.get(id);
  saveDraft = async (draft: Plan): Promise<void> => {
    this.drafts.set(draft.id, draft);
  };
  loadRate = async (id: string): Promise<KeptRate | undefined> => this.rates.get(id);
  keepRate = async (id: string, rate: KeptRate): Promise<void> => {
    this.rates.set(id, rate);
  };
}
