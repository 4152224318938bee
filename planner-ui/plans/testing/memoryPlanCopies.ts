import type { KeptPlan, PlanCopiesApi } from '#window-bridge/planCopiesApi.ts';

/** Stores copies of plans in place of the desktop process, which a test's page does not have. */
export class MemoryPlanCopies implements PlanCopiesApi {
  readonly kept = new Map<string, KeptPlan>();

  list: PlanCopiesApi['list'] = async () => [...this.kept.values()].map(({ summary }) => summary);
  read: PlanCopiesApi['read'] = async (id) => this.kept.get(id) ?? null;
  keepPlan: PlanCopiesApi['keepPlan'] = async (summary, plan) => {
    this.kept.set(summary.id, { summary, plan, draft: null });
  };
  keepDraft: PlanCopiesApi['keepDraft'] = async (summary, draft) => {
    const copy = this.kept.get(summary.id);
    if (!copy) throw new Error('The plan of this draft has no copy');
    this.kept.set(summary.id, { ...copy, summary, draft });
  };
  remove: PlanCopiesApi['remove'] = async (id) => {
    this.kept.delete(id);
  };
}
