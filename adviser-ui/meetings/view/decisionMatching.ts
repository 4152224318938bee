import type { MeetingDecisionSummary } from '#archive-parser/records/meetings/meetingDecisionRules.ts';

/** What a decision was made about: nothing of it may have changed since. */
export type DecisionSelection = Pick<
  MeetingDecisionSummary,
  | 'baselineId'
  | 'proposalPlanId'
  | 'scenarioId'
  | 'proposalSnapshotHash'
  | 'selectedPlanSnapshotHash'
>;

/** Null also where several match: nobody could say which of them holds. */
export function decisionForSelection(
  decisions: readonly MeetingDecisionSummary[],
  selection: DecisionSelection,
): MeetingDecisionSummary | null {
  const [decision, ...others] = matchesOf(decisions, selection);
  return decision && others.length === 0 ? decision : null;
}

/** A restored backup may bring a second decision about the same. */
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
