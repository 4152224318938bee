import type { Plan } from '#engine/model/plan.ts';
import { compareStartYear, projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { parsedPlanSnapshotHash } from '#engine/scenarios/planSnapshotHash.ts';
import type { DecisionSelection } from './decisionMatching.ts';
import type { MeetingMonteCarloRuns } from './meetingPaths.ts';
import type { MeetingData } from './readMeeting.ts';
import { meetingMonteCarloRuns, type RunPlans } from './riskTexts.ts';
import { buildMeetingScenarioCards, type MeetingScenarioCard } from './scenarioCards.ts';

/** A card that can be chosen, with the input for calculating its figures. */
export interface MeetingSelection extends DecisionSelection {
  /**
   * A key that changes with the card, the baseline, the start year and the content of the plans.
   */
  readonly identity: string;
  readonly card: MeetingScenarioCard;
  readonly baselinePlan: Plan;
  readonly selectedPlan: Plan;
  /** The year from which both plans are compared. */
  readonly startYear: number;
  readonly baselineSnapshotHash: string;
  readonly runPlans: RunPlans;
  readonly runs: MeetingMonteCarloRuns;
}

export interface TableCard {
  readonly card: MeetingScenarioCard;
  /** Null if the card cannot be chosen. */
  readonly selection: MeetingSelection | null;
}

/**
 * The cards for comparing a proposal and its variations with a baseline. `now` determines the start
 * years.
 */
export function meetingTable(
  data: Pick<MeetingData, 'proposalPlan' | 'baselinePlan' | 'baselineSummary'>,
  now: Date,
  createdAtIso: string,
): readonly TableCard[] {
  const { proposalPlan, baselinePlan, baselineSummary } = data;
  const startYear = compareStartYear(baselinePlan, proposalPlan, now);
  const baselineSnapshotHash = parsedPlanSnapshotHash(baselinePlan);
  const proposalSnapshotHash = parsedPlanSnapshotHash(proposalPlan);
  return buildMeetingScenarioCards(proposalPlan, startYear, createdAtIso).map((card) => {
    const { plan: selectedPlan } = card;
    if (!selectedPlan) return { card, selection: null };
    const selectedPlanSnapshotHash = parsedPlanSnapshotHash(selectedPlan);
    const subject = {
      baselineId: baselineSummary.id,
      proposalPlanId: proposalPlan.id,
      scenarioId: card.id,
      startYear,
      baselineSnapshotHash,
      proposalSnapshotHash,
      selectedPlanSnapshotHash,
    };
    const runPlans = {
      baseline: { plan: baselinePlan, startYear: projectionStartYear(baselinePlan, now) },
      proposal: { plan: selectedPlan, startYear: projectionStartYear(selectedPlan, now) },
    };
    const selection = {
      ...subject,
      identity: Object.values(subject).join(':'),
      card,
      baselinePlan,
      selectedPlan,
      runPlans,
      runs: meetingMonteCarloRuns(runPlans),
    };
    return { card, selection };
  });
}
