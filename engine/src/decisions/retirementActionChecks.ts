import { isSameJson } from '../foundation/canonicalJson.ts';
import { compareCodeUnits } from '../foundation/codeUnitOrder.ts';
import type { Plan } from '../model/planSchema.ts';
import type { RetirementActionRequest } from '../model/retirementActions.ts';
import type { RothConversionStrategy, Strategies } from '../model/strategies.ts';
import type { ProjectionResult } from '../projection/simulate/simulatePlan.ts';
import { type DecisionCandidate, planForCandidate } from './candidate.ts';

const UNTAGGED =
  'Retirement-action candidate is untagged; identity-complete owner, source, and destination evidence is required before it can be recommended.';
const INCOMPLETE_EXPLORATORY =
  'Retirement-action candidate has incomplete exploratory readiness evidence and cannot be recommended.';
const AGGREGATE_SCHEDULE =
  'Identity-complete retirement-action evidence cannot certify an aggregate conversion schedule.';
const AGGREGATE_STRATEGY =
  'Identity-complete retirement-action evidence cannot certify an aggregate withdrawal or QCD strategy and permits aggregate conversion only as the strict no-aggregate-conversion sentinel alongside a complete request schedule.';
const NO_SENTINEL =
  'Identity-complete Roth conversion requests require the strict no-aggregate-conversion sentinel so the aggregate strategy cannot execute alongside the explicit schedule.';
const OTHER_REQUESTS =
  'Retirement-action identity evidence is incomplete or does not exactly match the candidate request IDs.';
const UNKNOWN_REQUESTS =
  'Retirement-action execution evidence is incomplete or does not exactly match the candidate request IDs.';

/**
 * Why a candidate that adds or changes retirement actions cannot be recommended yet. Null if
 * nothing prevents it. The candidate must list exactly the requests that it adds or changes.
 */
export function retirementActionReadinessDiagnostic(
  candidate: DecisionCandidate,
  basePlan: Plan,
): string | null {
  if (!candidateChangesRetirementActions(candidate, basePlan)) return null;
  const evidence = candidate.retirementActionReadiness;
  if (evidence === undefined) return UNTAGGED;
  if (evidence.state === 'exploratoryNonActionable') {
    const reason = evidence.reason.trim();
    return reason === ''
      ? INCOMPLETE_EXPLORATORY
      : `Retirement-action candidate is exploratory and non-actionable: ${reason}`;
  }
  if (conversionScheduleRequestsMovement(candidate.conversions ?? [])) return AGGREGATE_SCHEDULE;
  const changed = planForCandidate(basePlan, candidate);
  if (!changed.ok) return OTHER_REQUESTS;
  const { strategies } = changed.plan;
  if (addsAggregateMovement(basePlan.strategies, strategies)) return AGGREGATE_STRATEGY;
  const hasConversions = strategies.retirementActions.some(({ kind }) => kind === 'rothConversion');
  if (hasConversions && strategies.rothConversion.mode !== 'none') return NO_SENTINEL;
  const changedIds = patchedRetirementActionIds(basePlan.strategies, strategies);
  const namedIds = new Set(evidence.actionRequestIds);
  const isExact =
    changedIds !== null &&
    changedIds.length > 0 &&
    namedIds.symmetricDifference(new Set(changedIds)).size === 0;
  return isExact ? null : OTHER_REQUESTS;
}

/**
 * Whether a candidate adds or changes conversions, withdrawals or gifts, rather than only removing
 * some. Also true if the candidate cannot be applied to the plan.
 */
export function candidateChangesRetirementActions(
  candidate: DecisionCandidate,
  basePlan: Plan,
): boolean {
  if (conversionScheduleRequestsMovement(candidate.conversions ?? [])) return true;
  const changed = planForCandidate(basePlan, candidate);
  if (!changed.ok) return true;
  const { strategies: before } = basePlan;
  const { strategies: after } = changed.plan;
  return (
    addsAggregateMovement(before, after) ||
    !retirementActionRequestsOnlyRemoved(before.retirementActions, after.retirementActions)
  );
}

/**
 * Whether strategies that name no accounts have changed. Conversions or gifts that merely stop do
 * not count.
 */
function addsAggregateMovement(before: Strategies, after: Strategies): boolean {
  return (
    !isSameJson(before.withdrawalOrder, after.withdrawalOrder) ||
    (before.qcdAnnual !== after.qcdAnnual && after.qcdAnnual > 0) ||
    (!isSameJson(withoutStamp(before.rothConversion), withoutStamp(after.rothConversion)) &&
      rothStrategyRequestsMovement(after.rothConversion))
  );
}

/**
 * Removes the time at which a schedule was found, so that equal schedules count as equal whenever
 * they were found.
 */
function withoutStamp(strategy: RothConversionStrategy): RothConversionStrategy {
  if (strategy.mode !== 'optimized') return strategy;
  const { optimizedAtIso: _, ...schedule } = strategy;
  return schedule;
}

function rothStrategyRequestsMovement(strategy: RothConversionStrategy): boolean {
  if (strategy.mode === 'none') return false;
  return (
    strategy.mode === 'fillToTarget' || conversionScheduleRequestsMovement(strategy.conversions)
  );
}

export function conversionScheduleRequestsMovement(
  schedule: readonly { readonly amount: number }[],
): boolean {
  return schedule.some(({ amount }) => amount !== 0);
}

function retirementActionRequestsOnlyRemoved(
  before: readonly RetirementActionRequest[],
  after: readonly RetirementActionRequest[],
): boolean {
  const byId = new Map(before.map((request) => [request.actionId, request]));
  return after.every((request) => isSameJson(request, byId.get(request.actionId)));
}

/**
 * The ids of the requests that a candidate adds or changes. Null if one of them names no accounts.
 */
export function patchedRetirementActionIds(before: Strategies, after: Strategies): string[] | null {
  const byId = new Map(before.retirementActions.map((request) => [request.actionId, request]));
  const changed = after.retirementActions.filter(
    (request) => !isSameJson(request, byId.get(request.actionId)),
  );
  const isNamed = changed.every(({ kind }) =>
    ['ordinaryWithdrawal', 'rothConversion', 'qcd'].includes(kind),
  );
  return isNamed ? changed.map(({ actionId }) => actionId) : null;
}

/**
 * Why a candidate's projection does not confirm its requests. Null if every request that the
 * candidate adds or changes was carried out, at least in part.
 */
export function retirementActionExecutionDiagnostic(
  candidate: DecisionCandidate,
  { years }: Pick<ProjectionResult, 'years'>,
  basePlan: Plan,
): string | null {
  const changed = planForCandidate(basePlan, candidate);
  const ids =
    changed.ok && patchedRetirementActionIds(basePlan.strategies, changed.plan.strategies);
  if (!ids || ids.length === 0) return UNKNOWN_REQUESTS;
  const records = years.flatMap((year) => year.retirementActionPublication?.records ?? []);
  for (const id of ids) {
    const record = records.find(({ actionId }) => actionId === id);
    if (record === undefined) {
      return `Retirement-action request ${id} does not have exactly one matching committed, actionable execution record on the full projection.`;
    }
    if (record.readiness === 'actionable') continue;
    const codes = [...new Set(record.reasons.map(({ code }) => code))].sort(compareCodeUnits);
    const reasons = codes.length > 0 ? ` Blocking reasons: ${codes.join(', ')}.` : '';
    return `Retirement-action request ${id} does not have matching committed, actionable execution evidence from the full projection.${reasons}`;
  }
  return null;
}
