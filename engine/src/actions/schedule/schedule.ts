import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import { deepFreeze } from '../../foundation/plainData.ts';
import { type ActionReason, createActionReason } from '../../model/actionReasons.ts';
import {
  type RetirementActionRequest,
  retirementActionRequestSchema,
  retirementActionYearSchema,
} from '../../model/retirementActions.ts';
import { parseCivilIsoDate } from '../../params/civilDates.ts';
import { canonicalAllocations } from '../allocations.ts';

/** The place of an action in the order of its year. */
interface ScheduledAction {
  /** The index of the request in the list that was passed in. */
  readonly inputIndex: number;
  readonly request: RetirementActionRequest;
  /** The date as it was entered. */
  readonly scheduledDate: string | null;
  readonly executionDate: string | null;
  readonly sequence: number | null;
  readonly chronologyKey: string;
  /**
   * Two actions of the evaluated year conflict if they have the same key and the same sequence,
   * unless they are `scheduleInvalid`.
   */
  readonly scheduleGroupKey: string;
  /** Whether there is no date on which the action could run in its year. */
  readonly scheduleInvalid: boolean;
}

export type ScheduleIssue =
  | {
      readonly kind: 'actionYearMismatch';
      readonly actionId: string;
      readonly expectedYear: number;
      readonly actualYear: number;
    }
  | {
      readonly kind: 'duplicateActionId';
      readonly actionId: string;
      readonly inputIndexes: readonly number[];
    }
  | {
      readonly kind: 'executionSequenceConflict';
      readonly year: number;
      readonly scheduledDate: string | null;
      readonly executionSequence: number;
      readonly collidingActionIds: readonly string[];
      readonly reason: ActionReason;
    };

export interface EvaluatedSchedule {
  /** Sorted by date and sequence, and the allocations of each request by allocation id. */
  readonly requests: readonly RetirementActionRequest[];
  /** An executor whose schedule has issues runs none of its requests. */
  readonly scheduleIssues: readonly ScheduleIssue[];
}

export interface MergedSchedule {
  readonly orderingSource: 'mergedRetirementActionSchedule';
  readonly positions: readonly {
    readonly actionId: string;
    readonly kind: RetirementActionRequest['kind'];
    readonly scheduledDate: string | null;
    readonly effectiveDate: string | null;
    readonly executionSequence: number | null;
    readonly scheduleValid: boolean;
    readonly order: number;
  }[];
  readonly scheduleIssues: readonly ScheduleIssue[];
}

/**
 * Sorts a year's requests by date and sequence, and lists what is wrong with their schedule. Throws
 * if the year or a request is invalid.
 */
export function evaluateRetirementActionSchedule(
  year: number,
  requests: readonly unknown[],
): EvaluatedSchedule {
  const scheduled = schedule(year, requests);
  return deepFreeze({
    requests: scheduled.map(({ request }) => canonicalRequest(request)),
    scheduleIssues: scheduleIssues(year, scheduled),
  });
}

/** Returns the same order as `evaluateRetirementActionSchedule`, as a position for each action. */
export function mergedRetirementActionSchedule(
  year: number,
  requests: readonly unknown[],
): MergedSchedule {
  const scheduled = schedule(year, requests);
  return deepFreeze({
    orderingSource: 'mergedRetirementActionSchedule',
    positions: scheduled.map((action, index) => ({
      actionId: action.request.actionId,
      kind: action.request.kind,
      scheduledDate: action.scheduledDate,
      effectiveDate: action.executionDate,
      executionSequence: action.sequence,
      scheduleValid: !action.scheduleInvalid,
      order: index + 1,
    })),
    scheduleIssues: scheduleIssues(year, scheduled),
  });
}

function schedule(year: number, requests: readonly unknown[]): ScheduledAction[] {
  const parsed = requests.map((request) => retirementActionRequestSchema.parse(request));
  if (!retirementActionYearSchema.safeParse(year).success) {
    throw new RangeError('Execution year must be a positive calendar year no later than 9999');
  }
  return parsed
    .map(normalizeSchedule)
    .sort(
      (a, b) =>
        compareCodeUnits(a.chronologyKey, b.chronologyKey) ||
        (a.sequence ?? Number.MAX_SAFE_INTEGER) - (b.sequence ?? Number.MAX_SAFE_INTEGER) ||
        compareCodeUnits(a.request.actionId, b.request.actionId),
    );
}

/**
 * Determines by what an action is sorted: its date, and on one day its sequence. Withdrawals
 * without a date come last on the last day of the year. Other actions without a valid date come
 * after them.
 */
function normalizeSchedule(request: RetirementActionRequest, inputIndex: number): ScheduledAction {
  const base = { inputIndex, request, scheduledDate: null, executionDate: null };
  if (!('executionSequence' in request)) {
    return {
      ...base,
      sequence: null,
      chronologyKey: '9999-12-31',
      scheduleGroupKey: 'legacy',
      scheduleInvalid: true,
    };
  }
  const { executionDate: entered, executionSequence: sequence, year } = request;
  const paddedYear = String(year).padStart(4, '0');
  if (entered === undefined && request.kind === 'ordinaryWithdrawal') {
    const executionDate = `${paddedYear}-12-31`;
    return {
      ...base,
      executionDate,
      sequence,
      chronologyKey: `${executionDate}|1`,
      scheduleGroupKey: `undated:${year}`,
      scheduleInvalid: false,
    };
  }
  const scheduledDate = entered ?? null;
  if (entered !== undefined && parseCivilIsoDate(entered)?.year === year) {
    return {
      ...base,
      scheduledDate,
      executionDate: entered,
      sequence,
      chronologyKey: `${entered}|0`,
      scheduleGroupKey: `dated:${entered}`,
      scheduleInvalid: false,
    };
  }
  return {
    ...base,
    scheduledDate,
    sequence,
    chronologyKey: `${paddedYear}-99-99|0`,
    scheduleGroupKey: 'invalid',
    scheduleInvalid: true,
  };
}

function canonicalRequest(request: RetirementActionRequest): RetirementActionRequest {
  const isDivided = request.kind === 'ordinaryWithdrawal' || request.kind === 'rothConversion';
  return isDivided ? { ...request, allocations: [...canonicalAllocations(request)] } : request;
}

function scheduleIssues(year: number, scheduled: readonly ScheduledAction[]): ScheduleIssue[] {
  const issues: ScheduleIssue[] = [];
  for (const { request } of scheduled) {
    if (request.year === year) continue;
    issues.push({
      kind: 'actionYearMismatch',
      actionId: request.actionId,
      expectedYear: year,
      actualYear: request.year,
    });
  }
  for (const [actionId, ofId] of Map.groupBy(scheduled, ({ request }) => request.actionId)) {
    if (ofId.length < 2) continue;
    const inputIndexes = ofId.map(({ inputIndex }) => inputIndex).sort((a, b) => a - b);
    issues.push({ kind: 'duplicateActionId', actionId, inputIndexes });
  }
  issues.push(...sequenceConflicts(year, scheduled));
  // Sorted by their text, so that the published order depends only on the issues themselves.
  return issues.sort((a, b) => compareCodeUnits(JSON.stringify(a), JSON.stringify(b)));
}

function sequenceConflicts(year: number, scheduled: readonly ScheduledAction[]): ScheduleIssue[] {
  const running = scheduled.filter(
    ({ request, scheduleInvalid }) => !scheduleInvalid && request.year === year,
  );
  const slots = Map.groupBy(running, ({ scheduleGroupKey, sequence }) =>
    JSON.stringify([scheduleGroupKey, sequence]),
  );
  return [...slots.values()].flatMap(([first, ...others]): ScheduleIssue[] => {
    if (first === undefined || others.length === 0) return [];
    return [
      {
        kind: 'executionSequenceConflict',
        year,
        scheduledDate: first.scheduledDate,
        executionSequence: first.sequence ?? 0,
        collidingActionIds: [first, ...others]
          .map(({ request }) => request.actionId)
          .sort(compareCodeUnits),
        reason: createActionReason('action-sequence-conflict'),
      },
    ];
  });
}
