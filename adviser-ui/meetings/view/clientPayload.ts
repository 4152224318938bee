/*
 * Builds the payload for the client's display by turning plans and finished calculations into
 * texts. Rows come from the same builders that serve the adviser's window, lose the field that is
 * meant for that window, and are joined by facts, a timeline and, on request, a household map.
 * Names and map labels are cleaned on the way, because the receiving side checks what it gets.
 * Missing input ends the work at the start, so the later steps can rely on all results being
 * there.
 */
import type { AnnualComparisonRow } from '#engine/compare/annualRows.ts';
import type { SpendingCapacityComparison } from '#engine/compare/spendingCapacity.ts';
import { stateForYear } from '#engine/model/household.ts';
import type { Plan } from '#engine/model/plan.ts';
import { buildStaticMapModel } from '#planner-ui/household-map/mapViewModel.ts';
import { usStateName } from '#planner-ui/kit/usStates.ts';
import { filingStatusLabel } from '#planner-ui/planFields/filingStatuses.ts';
import {
  type ClientPresentationPayload,
  MAX_TEXT,
  type PresentationHouseholdMap,
  type PresentationRow,
} from '#window-bridge/presentationPayload.ts';
import { type ComparedRow, capacityRow, headlineRows, riskRow } from './comparedRows.ts';
import { meetingTimelineRows, spendingPolicyLabel } from './comparisonSummaries.ts';
import {
  amountOrNone,
  changeOrNone,
  MISSING_FIGURE,
  phaseStatusLabel,
  yearRuns,
} from './meetingFormats.ts';
import type { MeetingMonteCarloRuns } from './meetingPaths.ts';
import type { MeetingData } from './readMeeting.ts';
import type { RiskRunView } from './riskTexts.ts';
import type { MeetingScenarioCard } from './scenarioCards.ts';
import type { MeetingPhases } from './useMeetingFigures.ts';

/**
 * Everything that the client's display receives about a comparison. Null until all figures of the
 * card are calculated, because a part of them could be taken for the whole.
 */
export function clientPresentationPayload(
  { client, baselinePlan }: Pick<MeetingData, 'client' | 'baselinePlan'>,
  { label, description, plan }: Pick<MeetingScenarioCard, 'label' | 'description' | 'plan'>,
  { comparison, capacity, risk }: MeetingPhases,
  riskView: (runs: MeetingMonteCarloRuns) => RiskRunView,
  includeHouseholdMap: boolean,
): ClientPresentationPayload | null {
  // Also covers a card without a plan. After this line the compiler knows that the plan and all
  // three values are present.
  if (!plan || !comparison.value || !capacity.value || !risk.value) return null;
  // The names on the left follow the order of the phases in the array; both have to change
  // together. Lower case, because the labels land in the middle of the freshness line.
  const [deterministicStatus, capacityStatus, riskStatus] = [comparison, capacity, risk].map(
    (phase) => phaseStatusLabel(phase).toLowerCase(),
  );
  // The start year is taken from the comparison's own provenance, so the facts match the figures.
  // The map is added by spreading: without it the key is absent, not present with an undefined
  // value.
  return {
    householdName: shownText(client.name),
    scenarioLabel: label,
    scenarioDescription: description,
    freshness: `Deterministic ${deterministicStatus} · spending capacity ${capacityStatus} · Monte Carlo ${riskStatus}`,
    householdFacts: householdFacts(baselinePlan, plan, comparison.value.provenance.startYear),
    headline: headlineRows(comparison.value).map(shownRow),
    capacity: [shownRow(capacityRow(capacity.value)), ...unpricedCreditRow(capacity.value)],
    risk: [shownRow(riskRow(risk.value, riskView(risk.value.provenance)))],
    timeline: meetingTimelineRows(comparison.value.annual).map(timelineRow),
    ...(includeHouseholdMap && { householdMap: presentationHouseholdMapFromPlan(plan) }),
  };
}

/**
 * Shortens a text and replaces its control characters. Otherwise the desktop process would refuse
 * the payload, or leave out its map.
 */
const shownText = (text: string): string => text.replace(/\p{Cc}/gu, ' ').slice(0, MAX_TEXT);

/**
 * Compares what the two plans assume, in words. Both sides use the same start year, so the state
 * is the one that applies in that year and not a later one.
 */
function householdFacts(
  baseline: Plan,
  proposal: Plan,
  startYear: number,
): readonly PresentationRow[] {
  // The facts are texts without a difference to calculate, hence the dash for the change.
  const fact = (label: string, factOf: (plan: Plan) => string): PresentationRow => ({
    label,
    baseline: factOf(baseline),
    proposal: factOf(proposal),
    change: MISSING_FIGURE,
  });
  return [
    fact('State', ({ household }) => usStateName(stateForYear(household, startYear))),
    fact('Filing status', ({ household }) => filingStatusLabel(household.filingStatus)),
    fact('Spending policy', spendingPolicyLabel),
  ];
}

/** Removes `gain`, which only the adviser's window uses. */
const shownRow = ({ gain: _, ...row }: ComparedRow): PresentationRow => row;

/**
 * Returns a list so that the caller can spread it: one row, or nothing.
 */
function unpricedCreditRow(capacity: SpendingCapacityComparison): readonly PresentationRow[] {
  const { baselineAcaGrossPremiumYears, proposalAcaGrossPremiumYears } = capacity;
  // The sum is 0 only if both lists are empty. If one side has such years, the row appears and the
  // other side shows a dash.
  if (baselineAcaGrossPremiumYears.length + proposalAcaGrossPremiumYears.length === 0) return [];
  return [
    {
      label: 'Premium tax credit',
      baseline: unpricedCreditCell(
        baselineAcaGrossPremiumYears,
        capacity.baselineAcaGrossPremiumDirection,
      ),
      proposal: unpricedCreditCell(
        proposalAcaGrossPremiumYears,
        capacity.proposalAcaGrossPremiumDirection,
      ),
      change: MISSING_FIGURE,
    },
  ];
}

/** In longer cells, a summary replaces the list of years. The limit is a choice. */
const MAX_PRESENTATION_CELL_CHARS = 100;

export function unpricedCreditCell(
  years: readonly number[],
  direction: SpendingCapacityComparison['baselineAcaGrossPremiumDirection'],
): string {
  // Has to come first: the summary below would otherwise take the minimum and maximum of an empty
  // list, which are infinite.
  if (years.length === 0) return MISSING_FIGURE;
  const effect = effectOf(direction);
  const cell = `Not counted in ${yearRuns(years)}; ${effect}`;
  // "Not counted in 2027 to 2029 and 2031; capacity likely understated" has 65 characters and
  // stays. Twenty scattered years exceed the limit and become "20 years from 2027 to 2065". The
  // set counts a repeated year once. The summary gives the span, so not every year within it need
  // be affected.
  return cell.length <= MAX_PRESENTATION_CELL_CHARS
    ? cell
    : `Not counted in ${new Set(years).size} years from ${Math.min(...years)} to ${Math.max(...years)}; ${effect}`;
}

/**
 * Short forms for a table cell; the adviser's notes word the same directions as full sentences.
 */
function effectOf(
  direction: SpendingCapacityComparison['baselineAcaGrossPremiumDirection'],
): string {
  switch (direction) {
    case 'uncertain':
      return 'capacity could be higher or lower';
    case 'conservative':
      return 'capacity likely understated';
    // Includes a null direction.
    default:
      return 'capacity could change with a credit';
  }
}

/**
 * Picks the fields that the client sees. Spending and tax are sent for the proposal alone, while
 * income has both sides and a change.
 */
const timelineRow = ({
  year,
  values: { income, spendingFunded, tax },
}: AnnualComparisonRow): ClientPresentationPayload['timeline'][number] => ({
  year,
  baselineIncome: amountOrNone(income.baseline),
  proposalIncome: amountOrNone(income.proposal),
  incomeChange: changeOrNone(income),
  proposalSpending: amountOrNone(spendingFunded.proposal),
  proposalTax: amountOrNone(tax.proposal),
});

/**
 * The household map for the client's display. It shows which items have an amount, but never the
 * amount.
 */
export function presentationHouseholdMapFromPlan(plan: Plan): PresentationHouseholdMap {
  // Amounts are already hidden when the model is built, so they cannot slip in through its texts.
  const { width, height, nodes, edges } = buildStaticMapModel(plan, { hideAmounts: true }).vm;
  // Nodes are copied field by field, not spread, so a property added to the map model later does
  // not reach the client unnoticed. `hasAmount` is passed on as a flag, and an edge without a
  // label gets no `label` key at all.
  return {
    width,
    height,
    nodes: nodes.map(({ kind, label, typeLabel, completenessState, x, y, w, h, ...node }) => ({
      label: shownText(label),
      kind,
      typeLabel,
      completeness: completenessState,
      x,
      y,
      width: w,
      height: h,
      amountHidden: node.hasAmount,
      relations: node.relations.map(shownText),
    })),
    edges: edges.map(({ path, label }) => ({
      path,
      ...(label !== null && { label: shownText(label) }),
    })),
  };
}
