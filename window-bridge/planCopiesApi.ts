import { z } from 'zod';
import { type ApiOf, request } from './channelTable.ts';

/** What a list of plans says of one. */
export type PlanSummary = Readonly<z.output<typeof planSummary>>;
const planSummary = z.object({
  id: z.string().min(1),
  name: z.string(),
  updatedAtIso: z.string(),
  origin: z.enum(['user', 'example']),
});

/** Of any version: only the window reads it. */
const document = z.unknown();

/** The copies of the plans that a window stores itself, for the day on which its storage is lost. */
export const planCopyChannels = {
  list: request('desktop:plan-copies:list').answers<readonly PlanSummary[]>(),
  /** Null where there is none that can be read. */
  read: request('desktop:plan-copies:read', z.string()).answers<KeptPlan | null>(),
  /** Resolves when the copy is on the disk. The plan's draft goes with the older one. */
  keepPlan: request('desktop:plan-copies:keep-plan', planSummary, document).answers<void>(),
  /** Keeps beside a plan's copy what was made of it since, and is not valid. */
  keepDraft: request('desktop:plan-copies:keep-draft', planSummary, document).answers<void>(),
  remove: request('desktop:plan-copies:remove', z.string()).answers<void>(),
};

export type PlanCopiesApi = ApiOf<typeof planCopyChannels>;

/** All that is stored of a plan. */
export interface KeptPlan {
  readonly summary: PlanSummary;
  /** As it was stored, of any version. */
  readonly plan: unknown;
  /** Null while the plan is as it was last edited. */
  readonly draft: unknown;
}
