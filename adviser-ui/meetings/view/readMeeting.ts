import type { Answer } from '#archive-parser/records/answers.ts';
import type { MeetingDecisionSummary } from '#archive-parser/records/meetings/meetingDecisionRules.ts';
import type { BaselineSummary } from '#archive-parser/records/plans/baselineRules.ts';
import type { LibraryClient } from '#archive-parser/records/plans/clientRules.ts';
import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import type { Plan } from '#engine/model/plan.ts';
import { errorText } from '#planner-ui/explain/errorText.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { readProposal } from '../../library/readProposal.ts';
import { parseStoredPlan } from '../../library/storedPlan.ts';
import { type Unread, unread } from '../../library/unread.ts';

/**
 * The records for the meeting of one household: the proposal, the baseline to compare it with, and
 * what else can be chosen.
 */
export interface MeetingData {
  readonly client: Pick<LibraryClient, 'id' | 'name'>;
  readonly proposalPlan: Plan;
  /**
   * Whether the proposal has newer entries that are not valid yet. The comparison leaves them out.
   * False also if they cannot be read.
   */
  readonly hasUnfinishedEntries: boolean;
  /** All plans of the client. */
  readonly planOptions: readonly PlanSummary[];
  readonly baselineSummary: BaselineSummary;
  readonly baselinePlan: Plan;
  /** The baselines whose summary is readable, newest first, with the archived ones at the end. */
  readonly baselineOptions: readonly BaselineSummary[];
  readonly proposalChangedPaths: readonly string[];
  /** Says why `proposalChangedPaths` is unknown. Null if it is known. */
  readonly structuralComparisonError: string | null;
}

export interface MeetingRead {
  readonly ok: true;
  readonly data: MeetingData;
  readonly decisions: readonly MeetingDecisionSummary[];
}

/** Reads the records for a meeting. If that fails, returns the reason. */
export async function readMeeting(
  library: LibraryApi,
  planId: string,
  baselineId: string | null,
): Promise<MeetingRead | Unread> {
  try {
    return await readRecords(library, planId, baselineId);
  } catch (error) {
    return unread(errorText(error));
  }
}

async function readRecords(
  library: LibraryApi,
  planId: string,
  baselineId: string | null,
): Promise<MeetingRead | Unread> {
  const proposal = await readProposal(library, planId);
  if (!proposal.ok) return proposal;
  const { client } = proposal;
  const [planOptions, draft, baselines, decisions] = await Promise.all([
    library.listPlans(client.id),
    library.loadPlanDraft(planId),
    library.listBaselines(client.id),
    library.listMeetingDecisions(client.id),
  ]);
  if (!decisions.ok) {
    return unread(`Meeting decision records are unavailable (${decisions.reason}).`);
  }
  const baselineOptions = baselines.filter(({ corrupted }) => !corrupted);
  const baselineSummary =
    baselineOptions.find(({ id }) => id === baselineId) ??
    baselineOptions.find(({ archived }) => !archived) ??
    baselineOptions[0];
  if (!baselineSummary) return unread('Lock a readable baseline before opening the meeting view.');

  const [baseline, compared] = await Promise.all([
    library.loadBaseline(baselineSummary.id),
    library.compareBaseline(baselineSummary.id, planId),
  ]);
  if (!baseline.ok) return unread('The selected locked baseline is unreadable.');
  const data: MeetingData = {
    client,
    proposalPlan: proposal.plan,
    hasUnfinishedEntries: draft.ok && draft.value !== null,
    planOptions,
    baselineSummary,
    baselinePlan: parseStoredPlan(baseline.value.json, 'The locked baseline'),
    baselineOptions,
    proposalChangedPaths: compared.ok ? compared.value.changedPaths : [],
    structuralComparisonError: structuralError(compared),
  };
  return { ok: true, data, decisions: decisions.value };
}

const structuralError = (compared: Answer<unknown>): string | null =>
  compared.ok
    ? null
    : `Saved baseline-to-proposal input comparison unavailable (${compared.reason}).`;
