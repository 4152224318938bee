import type { ActionReason } from '../../model/actionReasons.ts';
import type { UsdCents } from '../../model/fieldKinds.ts';
import type { RetirementActionRequest } from '../../model/retirementActions.ts';
import { canonicalAllocations } from '../allocations.ts';
import { requestedDate } from '../eligibility/runtimeEvidence.ts';
import { canonicalReasons } from './canonicalReasons.ts';

/**
 * The outcome of a planned action, in the same form for every kind of action. Amounts are in cents.
 */
export interface ActionRecord {
  /** Its allocations are sorted by allocation id. */
  readonly request: RetirementActionRequest;
  readonly actionId: string;
  readonly kind: RetirementActionRequest['kind'];
  /** Null for a yearly total, which names nobody. */
  readonly personId: string | null;
  readonly year: number;
  readonly scheduledDate: string | null;
  readonly scheduledSequence: number | null;
  /** The date on which money moved. Null, like `executedSequence`, if none moved. */
  readonly executedDate: string | null;
  readonly executedSequence: number | null;
  readonly requestedAmount: UsdCents;
  readonly executedAmount: UsdCents;
  readonly unexecutedAmount: UsdCents;
  readonly readiness: 'actionable' | 'nonActionable';
  readonly outcome: 'executed' | 'partial' | 'refused' | 'unsupported';
  readonly allocations: readonly AllocationRecord[];
  readonly reasons: readonly ActionReason[];
}

export interface AllocationRecord {
  readonly allocationId: string;
  readonly sourceAccountId: string;
  /**
   * Whether the source account was found in the plan. After a conflict in the schedule, it may be
   * `unresolved` only because nobody looked for it.
   */
  readonly resolution: 'resolved' | 'unresolved';
  readonly requestedAmount: UsdCents;
  readonly executedAmount: UsdCents;
  readonly unexecutedAmount: UsdCents;
}

export function personOfRequest(request: RetirementActionRequest): string | null {
  if (request.kind === 'qcd') return request.donorPersonId;
  return 'personId' in request ? request.personId : null;
}

/** The members of a record that are copied from its request. */
export function recordOfRequest(request: RetirementActionRequest) {
  return {
    request,
    actionId: request.actionId,
    kind: request.kind,
    personId: personOfRequest(request),
    year: request.year,
    scheduledDate: requestedDate(request),
    scheduledSequence: 'executionSequence' in request ? request.executionSequence : null,
    requestedAmount: request.requestedAmount,
  };
}

/** The record of an action that moved nothing. */
export function unmovedRecord(
  request: RetirementActionRequest,
  reasons: readonly ActionReason[],
  hasAccount: (accountId: string) => boolean,
): ActionRecord {
  const isUnsupported = reasons.some(({ outcome }) => outcome === 'unsupported');
  return {
    ...recordOfRequest(request),
    executedDate: null,
    executedSequence: null,
    executedAmount: NO_CENTS,
    unexecutedAmount: request.requestedAmount,
    readiness: 'nonActionable',
    outcome: isUnsupported ? 'unsupported' : 'refused',
    allocations: canonicalAllocations(request).map((allocation) => ({
      ...allocation,
      resolution: hasAccount(allocation.sourceAccountId) ? 'resolved' : 'unresolved',
      executedAmount: NO_CENTS,
      unexecutedAmount: allocation.requestedAmount,
    })),
    reasons: canonicalReasons(reasons),
  };
}

export const NO_CENTS = 0 as UsdCents;
