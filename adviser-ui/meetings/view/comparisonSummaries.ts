import type { AnnualComparisonRow } from '#engine/compare/annualRows.ts';
import type { ScenarioPlanComparison } from '#engine/compare/compareScenarioPlans.ts';
import type { SpendingCapacityComparison } from '#engine/compare/spendingCapacity.ts';
import type { Plan } from '#engine/model/plan.ts';
import { countOf } from '#planner-ui/explain/countOf.ts';
import type { MeetingScenarioCard } from './scenarioCards.ts';

const MOST_MILESTONES = 10;
const YEARS_BETWEEN_MILESTONES = 5;

/** Picks at most `MOST_MILESTONES` of the compared years, including the first and the last. */
export function meetingTimelineRows(
  rows: readonly AnnualComparisonRow[],
): readonly AnnualComparisonRow[] {
  const last = rows.at(-1);
  if (rows.length <= MOST_MILESTONES || last === undefined) return rows;
  const milestones = rows.filter((_row, place) => place % YEARS_BETWEEN_MILESTONES === 0);
  if (milestones.at(-1)?.year !== last.year) milestones.push(last);
  return milestones.length <= MOST_MILESTONES
    ? milestones
    : [...milestones.slice(0, MOST_MILESTONES - 1), last];
}

export function spendingPolicyLabel({ expenses }: Pick<Plan, 'expenses'>): string {
  switch (expenses.spendingPolicy?.mode) {
    case undefined:
    case 'fixedTarget':
      return 'Fixed target; no automatic guardrails';
    case 'withdrawalRateGuardrails':
      return 'Withdrawal-rate guardrails';
    case 'abw':
      return 'Amortized spending';
    case 'riskBasedGuardrails':
      return 'Success-rate guardrails';
  }
}

/**
 * Suggests what the adviser might follow up, or says that there is nothing. Figures that are not
 * known are null.
 */
export function buildMeetingActions(
  scenario: Pick<MeetingScenarioCard, 'operationPaths'>,
  comparison: Pick<ScenarioPlanComparison, 'headline' | 'spending' | 'irmaa'> | null,
  capacity: Pick<
    SpendingCapacityComparison,
    'proposalConverged' | 'proposalSustainsCurrentBase'
  > | null,
  changedInputPaths: readonly string[] = scenario.operationPaths,
): string[] {
  const actions: string[] = [];
  if (changedInputPaths.length > 0) {
    actions.push(`Review ${countOf(changedInputPaths.length, 'changed input path')}.`);
  }
  if (comparison) actions.push(...actionsOfComparison(comparison));
  if (capacity?.proposalConverged && capacity.proposalSustainsCurrentBase === false) {
    actions.push(
      'Revisit base spending because the modeled proposal capacity is below the current target.',
    );
  }
  return actions.length > 0 ? actions : [NOTHING_TO_FOLLOW_UP];
}

const NOTHING_TO_FOLLOW_UP =
  'No modeled follow-up is flagged for this comparison; review the drill-down before recording a decision.';

function actionsOfComparison({
  headline,
  spending,
  irmaa,
}: Pick<ScenarioPlanComparison, 'headline' | 'spending' | 'irmaa'>): string[] {
  const actions: readonly (readonly [applies: boolean, action: string])[] = [
    [
      spending.totalShortfall.proposal > 0,
      'Review the proposal years with funded-spending shortfalls.',
    ],
    [
      headline.depletionYear.proposal !== null,
      'Discuss the proposal depletion year and the assumptions driving it.',
    ],
    [
      headline.lifetimeTaxesAndPenalties.delta !== 0,
      'Review the lifetime tax-and-penalty change shown in the comparison.',
    ],
    [irmaa.surcharge.delta !== 0, 'Review the modeled Medicare surcharge change.'],
  ];
  return actions.flatMap(([applies, action]) => (applies ? action : []));
}
