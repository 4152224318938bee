import type { MeetingDecisionSummary } from '#archive-parser/records/meetings/meetingDecisionRules.ts';

/** What a decision is about. It matches a selection only if all these fields are equal. */
export type DecisionSelection = Pick<
  MeetingDecisionSummary,
  | 'baselineId'
  | 'proposalPlanId'
  | 'scenarioId'
  | 'proposalSnapshotHash'
  | 'selectedPlanSnapshotHash'
>;

/** Null if no decision matches, or if several do, because nobody can tell which one is valid. */
export function decisionForSelection(
  decisions: readonly MeetingDecisionSummary[],
  selection: DecisionSelection,
): MeetingDecisionSummary | null {
  const [decision, ...others] = matchesOf(decisions, selection);
  return decision && others.length === 0 ? decision : null;
}

/** Whether several decisions match the selection. Restoring a backup can cause that. */
export const hasAmbiguousDecisionSelection = (
  decisions: readonly MeetingDecisionSummary[],
  selection: DecisionSelection,
): boolean => matchesOf(decisions, selection).length > 1;

const matchesOf = (decisions: readonly MeetingDecisionSummary[], selection: DecisionSelection) =>
  decisions.filter(
    (decision) =>
      !decision.corrupted &&
      decision.baselineId === selection.baselineId &&
      decision.proposalPlanId === selection.proposalPlanId &&
      decision.scenarioId === selection.scenarioId &&
      decision.proposalSnapshotHash === selection.proposalSnapshotHash &&
      decision.selectedPlanSnapshotHash === selection.selectedPlanSnapshotHash,
  );
