import { z } from 'zod';
import { type ApiOf, request } from './channelTable.ts';

/** What lists show of a plan. */
export type PlanSummary = Readonly<z.output<typeof planSummary>>;
const planSummary = z.object({
  id: z.string().min(1),
  name: z.string(),
  updatedAtIso: z.string(),
  origin: z.enum(['user', 'example']),
});

/** A plan or draft of any schema version. Only the window checks it. */
const document = z.unknown();

/** Copies of the plans that the window stores itself, in case its storage is damaged or deleted. */
export const planCopyChannels = {
  list: request('desktop:plan-copies:list').answers<readonly PlanSummary[]>(),
  /** Null if there is no readable copy. */
  read: request('desktop:plan-copies:read', z.string()).answers<KeptPlan | null>(),
  /** Replaces the copy of a plan and deletes its draft. Resolves when the copy is on the disk. */
  keepPlan: request('desktop:plan-copies:keep-plan', planSummary, document).answers<void>(),
  /**
   * Stores the draft of a plan beside the copy of the plan. Rejects if there is no copy. The draft
   * is the last edited version, if that is no valid plan.
   */
  keepDraft: request('desktop:plan-copies:keep-draft', planSummary, document).answers<void>(),
  remove: request('desktop:plan-copies:remove', z.string()).answers<void>(),
};

export type PlanCopiesApi = ApiOf<typeof planCopyChannels>;

/** A plan with its draft, as the window's storage or a copy contains it. */
export interface KeptPlan {
  readonly summary: PlanSummary;
  /** The last valid plan as it was stored, of any schema version. */
  readonly plan: unknown;
  /** The last edited version, if that is no valid plan. Otherwise null. */
  readonly draft: unknown;
}
