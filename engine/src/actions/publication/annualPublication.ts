import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import { createActionReason } from '../../model/actionReasons.ts';
import type { RetirementActionRequest } from '../../model/retirementActions.ts';
import { formatCivilDate, parseCivilIsoDate } from '../../params/civilDates.ts';
import type { QcdExecution } from '../charitableGifts/executeAnnualQcds.ts';
import type { RothConversionExecution } from '../conversions/executeRothConversions.ts';
import type { ConversionTaxFundingEvidence } from '../linkedWithdrawals/conversionTaxFunding.ts';
import type { LinkedGroupExecution } from '../linkedWithdrawals/groupExecution.ts';
import type { ScheduleIssue } from '../schedule/schedule.ts';
import type { OrdinaryWithdrawalExecution } from '../withdrawals/executeOrdinaryWithdrawals.ts';
import { type ActionRecord, unmovedRecord } from './actionRecord.ts';

type ExecutorSourceName = 'ordinaryWithdrawalExecutor' | 'rothConversionExecutor' | 'qcdExecutor';

export interface PublishedActionRecord extends ActionRecord {
  readonly executorSource: ExecutorSourceName;
  /** Only for a conversion whose tax a withdrawal was to pay. */
  readonly conversionTaxFunding?: ConversionTaxFundingEvidence;
}

type SequenceConflict = Extract<ScheduleIssue, { kind: 'executionSequenceConflict' }>;

/** An action that conflicts with others, because they have the same place in the order of a day. */
export interface ScheduleDiagnostic extends SequenceConflict {
  readonly actionId: string;
  readonly executorSource: ExecutorSourceName;
}

/** The outcomes of a year's planned actions. */
export interface RetirementActionPublication {
  readonly taxYear: number;
  readonly executorSources: readonly ExecutorSourceName[];
  readonly records: readonly PublishedActionRecord[];
  readonly scheduleDiagnostics: readonly ScheduleDiagnostic[];
}

export interface YearOfActions {
  readonly taxYear: number;
  readonly withdrawals: OrdinaryWithdrawalExecution | null;
  readonly conversions: RothConversionExecution | null;
  readonly gifts: (QcdExecution & { readonly scheduleIssues: readonly ScheduleIssue[] }) | null;
  readonly linkedGroups: LinkedGroupExecution | null;
}

/** Puts together the outcomes of a year's planned actions. Null if the year has none. */
export function publishAnnualRetirementActions({
  taxYear,
  withdrawals,
  conversions,
  gifts,
  linkedGroups,
}: YearOfActions): RetirementActionPublication | null {
  const sources: readonly [ExecutorSourceName, ExecutorResult | null][] = [
    ['ordinaryWithdrawalExecutor', withdrawals],
    ['qcdExecutor', gifts],
    ['rothConversionExecutor', conversions],
  ];
  const executorSources: ExecutorSourceName[] = [];
  const records: PublishedActionRecord[] = [];
  const scheduleDiagnostics: ScheduleDiagnostic[] = [];
  for (const [executorSource, result] of sources) {
    if (result === null) continue;
    executorSources.push(executorSource);
    scheduleDiagnostics.push(...diagnosticsOf(executorSource, result));
    for (const record of recordsOf(result)) {
      const group = linkedGroups?.groups.find(
        ({ conversionActionId }) => conversionActionId === record.actionId,
      );
      const conversionTaxFunding = group?.fundingEvidence;
      records.push({
        ...record,
        executorSource,
        ...(conversionTaxFunding && { conversionTaxFunding }),
      });
    }
  }
  if (executorSources.length === 0) return null;
  return {
    taxYear,
    executorSources,
    records: records.sort(recordOrder),
    scheduleDiagnostics: scheduleDiagnostics.sort((a, b) =>
      compareCodeUnits(a.actionId, b.actionId),
    ),
  };
}

interface ExecutorResult {
  readonly requests: readonly RetirementActionRequest[];
  readonly scheduleIssues: readonly ScheduleIssue[];
  readonly evidence: readonly ActionRecord[];
}

/**
 * Returns a record for each request. If the schedule has a conflict, none of the requests has run
 * and there may be no evidence. Each of them then gets an unmoved record.
 */
function recordsOf({
  requests,
  scheduleIssues,
  evidence,
}: ExecutorResult): readonly ActionRecord[] {
  if (evidence.length > 0) return evidence;
  const colliding = new Set(
    conflictsIn(scheduleIssues).flatMap((issue) => issue.collidingActionIds),
  );
  return requests.map((request) => {
    const code = colliding.has(request.actionId)
      ? 'action-sequence-conflict'
      : 'action-batch-schedule-conflict';
    return unmovedRecord(request, [createActionReason(code)], () => false);
  });
}

const conflictsIn = (issues: readonly ScheduleIssue[]): SequenceConflict[] =>
  issues.filter((issue) => issue.kind === 'executionSequenceConflict');

const diagnosticsOf = (
  executorSource: ExecutorSourceName,
  { scheduleIssues }: ExecutorResult,
): ScheduleDiagnostic[] =>
  conflictsIn(scheduleIssues).flatMap((issue) =>
    issue.collidingActionIds.map((actionId) => ({ ...issue, actionId, executorSource })),
  );

/**
 * Sorts records by the date and sequence of their actions. Actions without a valid place in the
 * year come last.
 */
export function recordOrder(a: ActionRecord, b: ActionRecord): number {
  const [slot, other] = [slotOf(a), slotOf(b)];
  if (slot === null || other === null) {
    return (
      Number(slot === null) - Number(other === null) || compareCodeUnits(a.actionId, b.actionId)
    );
  }
  return (
    compareCodeUnits(slot.effectiveDate, other.effectiveDate) ||
    slot.undated - other.undated ||
    slot.sequence - other.sequence ||
    compareCodeUnits(a.actionId, b.actionId)
  );
}

function slotOf({ kind, year, scheduledDate, scheduledSequence: sequence }: ActionRecord) {
  if (sequence === null) return null;
  if (scheduledDate === null) {
    const effectiveDate = formatCivilDate({ year, month: 12, day: 31 });
    return kind === 'ordinaryWithdrawal' ? { effectiveDate, undated: 1, sequence } : null;
  }
  const isInYear = parseCivilIsoDate(scheduledDate)?.year === year;
  return isInYear ? { effectiveDate: scheduledDate, undated: 0, sequence } : null;
}
