import { actionExecutionDispositionSchema } from '../../../model/actionDisposition.ts';
import type { ActionReason, ActionReasonCode } from '../../../model/actionReasons.ts';
import type { RetirementActionRequest } from '../../../model/retirementActions.ts';
import { parseCivilIsoDate } from '../../../params/civilDates.ts';
import { canonicalAllocations } from '../../allocations.ts';
import { type ActionRecord, type AllocationRecord, recordOfRequest } from '../actionRecord.ts';
import {
  BALANCE_REASONS,
  DATE_REASONS,
  DESTINATION_REASONS,
  EXCLUSIVE_SOURCE_REASONS,
  type ScheduleState,
  SOURCE_REASONS,
} from './reasonTables.ts';

/** Lists what a record says that cannot be true for its request. */
export function problemsOfRecord(record: ActionRecord, request: RetirementActionRequest): string[] {
  return [
    ...problemsOfAmounts(record, request),
    ...problemsOfMovement(record),
    ...record.reasons.flatMap((reason) =>
      problemsOfReason(record, request, reason).map((problem) => `${reason.code}: ${problem}`),
    ),
    ...problemsOfSources(record),
  ];
}

const check = (holds: boolean, problem: string): string[] => (holds ? [] : [problem]);

function problemsOfAmounts(record: ActionRecord, request: RetirementActionRequest): string[] {
  const { request: ofRecord, ...stated } = recordOfRequest(request);
  const requested = canonicalAllocations(request);
  const { allocations } = record;
  const moved = allocations.reduce((sum, row) => sum + row.executedAmount, 0);
  return [
    ...check(JSON.stringify(ofRecord) === JSON.stringify(request), 'another request'),
    ...Object.entries(stated).flatMap(([name, value]) =>
      check(record[name as keyof typeof stated] === value, `another ${name}`),
    ),
    ...check(actionExecutionDispositionSchema.safeParse(dispositionOf(record)).success, 'shape'),
    ...check(allocations.length === requested.length, 'other allocations'),
    ...allocations.flatMap((row, place) =>
      check(
        row.allocationId === requested[place]?.allocationId &&
          row.sourceAccountId === requested[place]?.sourceAccountId &&
          row.requestedAmount === requested[place]?.requestedAmount &&
          row.executedAmount + row.unexecutedAmount === row.requestedAmount &&
          (row.resolution === 'resolved' || record.readiness === 'nonActionable'),
        `allocation ${place}`,
      ),
    ),
    ...check(allocations.length === 0 || moved === record.executedAmount, 'total of allocations'),
  ];
}

const dispositionOf = ({
  outcome,
  readiness,
  requestedAmount,
  executedAmount,
  unexecutedAmount,
  reasons,
}: ActionRecord) => ({
  outcome,
  readiness,
  requestedAmount,
  executedAmount,
  unexecutedAmount,
  reasons,
});

/** Lists contradictions about when money moved. */
function problemsOfMovement(record: ActionRecord): string[] {
  const { executedAmount, executedDate, executedSequence, scheduledSequence } = record;
  if (executedAmount === 0) {
    return check(executedDate === null && executedSequence === null, 'a date without money');
  }
  const effective = record.scheduledDate ?? `${record.year}-12-31`;
  return [
    ...check(scheduleStateOf(record) === 'valid', 'money without a valid date'),
    ...check(executedDate === effective && executedSequence === scheduledSequence, 'another day'),
  ];
}

function scheduleStateOf({
  kind,
  year,
  scheduledDate,
  scheduledSequence,
}: ActionRecord): ScheduleState {
  if (scheduledSequence === null) return 'unscheduled';
  if (scheduledDate === null) return kind === 'ordinaryWithdrawal' ? 'valid' : 'missingDate';
  if (scheduledDate === '') return 'missingDate';
  const date = parseCivilIsoDate(scheduledDate);
  if (date === null) return 'invalidDate';
  return date.year === year ? 'valid' : 'outsideActionYear';
}

function problemsOfReason(
  record: ActionRecord,
  request: RetirementActionRequest,
  { code, personId, accountId, allocationId }: ActionReason,
): string[] {
  const { allocations } = record;
  const bound =
    allocations.find((row) => row.allocationId === allocationId) ??
    allocations.find((row) => row.sourceAccountId === accountId);
  const states = DATE_REASONS[code];
  const destination = request.kind === 'rothConversion' ? request.destinationRothAccountId : null;
  const isOfDestination =
    DESTINATION_REASONS.has(code) || (accountId === destination && allocationId === undefined);
  const isOfSource = SOURCE_REASONS.has(code);
  const state = BALANCE_REASONS[code];
  return [
    ...check(appliesTo(request.kind, code), 'another kind of action'),
    ...check(states?.includes(scheduleStateOf(record)) !== false, 'another date'),
    ...check(personId === undefined || personId === record.personId, 'another person'),
    ...check(allocationId === undefined || bound?.allocationId === allocationId, 'allocation'),
    ...check(
      accountId === undefined ||
        (isOfDestination ? accountId === destination : accountId === bound?.sourceAccountId),
      'another account',
    ),
    ...check(
      !isOfSource || bound !== undefined || allocations.length === 1 || state !== undefined,
      'no source',
    ),
    ...check(!isOfSource || bound?.resolution !== 'unresolved', 'a source that is not there'),
    ...check(code !== 'source-account-not-found' || bound?.resolution === 'unresolved', 'a source'),
    ...check(state === undefined || hasState(bound ?? record, state), 'another amount'),
  ];
}

const hasState = (
  {
    executedAmount,
    unexecutedAmount,
  }: Pick<AllocationRecord, 'executedAmount' | 'unexecutedAmount'>,
  state: 'partial' | 'nonmoving',
): boolean => unexecutedAmount > 0 && executedAmount > 0 === (state === 'partial');

const AGGREGATE_REASONS: Partial<Record<RetirementActionRequest['kind'], ActionReasonCode>> = {
  legacyAggregateWithdrawal: 'withdrawal-aggregate-unallocated',
  legacyAggregateRothConversion: 'conversion-aggregate-unallocated',
  legacyAggregateQcd: 'qcd-aggregate-unallocated',
};

/**
 * Whether a kind of action can have a reason. Reasons about paying a conversion's tax also apply to
 * the withdrawal that was to pay it.
 */
function appliesTo(kind: RetirementActionRequest['kind'], code: ActionReasonCode): boolean {
  const aggregate = AGGREGATE_REASONS[kind];
  if (aggregate !== undefined) {
    return code === aggregate || code === 'action-batch-schedule-conflict';
  }
  if (code.startsWith('conversion-tax-funding-')) return kind !== 'qcd';
  if (code.startsWith('conversion-')) return kind === 'rothConversion';
  if (code.startsWith('qcd-')) return kind === 'qcd';
  const isOfWithdrawal =
    code.startsWith('withdrawal-') ||
    code.startsWith('source-balance-') ||
    code.includes('mismatch');
  return !isOfWithdrawal || kind === 'ordinaryWithdrawal';
}

/**
 * Lists sources with contradictory reasons: two that exclude each other, or one about the balance
 * beside one of another kind.
 */
function problemsOfSources({ allocations, reasons }: ActionRecord): string[] {
  return allocations.flatMap(({ allocationId, sourceAccountId }) => {
    const codes = reasons
      .filter(
        (reason) =>
          (reason.allocationId ?? allocationId) === allocationId &&
          (reason.accountId ?? sourceAccountId) === sourceAccountId,
      )
      .map(({ code }) => code);
    const own = reasons.filter((reason) => reason.allocationId === allocationId);
    const isShort = own.some(({ code }) => BALANCE_REASONS[code] !== undefined);
    return [
      ...EXCLUSIVE_SOURCE_REASONS.flatMap((group) =>
        check(
          group.filter((code) => codes.includes(code)).length < 2,
          `${allocationId}: two kinds`,
        ),
      ),
      ...check(
        !isShort || own.every(({ code }) => BALANCE_REASONS[code] !== undefined),
        `${allocationId}: refused and short`,
      ),
    ];
  });
}
