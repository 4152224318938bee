/*
 * Provides the checks that requests naming their accounts have in common: whether allocations add
 * up, whether the date is usable and whether the person is known and alive. The checks return
 * lists of reasons, where an empty list means no objection, so callers can join them. People and
 * accounts are looked up in an index built once from the plan, while the proof that somebody is
 * alive comes from separate evidence.
 */
import type { Account } from '../../model/accounts.ts';
import { type ActionReason, createActionReason } from '../../model/actionReasons.ts';
import type { Person } from '../../model/household.ts';
import type {
  OrdinaryWithdrawalRequest,
  QualifiedCharitableDistributionRequest,
  RothConversionRequest,
  SourceAllocationRequest,
} from '../../model/retirementActions.ts';
import { parseCivilIsoDate } from '../../params/civilDates.ts';
import { sortedAllocations } from '../allocations.ts';
import type { RetirementActionEligibilityContext } from './eligibilityContext.ts';
import { evidenceOfAction } from './runtimeEvidence.ts';
import { uniqueIndex } from './uniqueIndex.ts';

/** A request that names its accounts. */
export type NamedActionRequest =
  OrdinaryWithdrawalRequest | RothConversionRequest | QualifiedCharitableDistributionRequest;

/** The people and accounts that actions can name. An id that is used twice names none of them. */
export interface NamedInPlan {
  readonly people: ReadonlyMap<string, Person>;
  readonly accounts: ReadonlyMap<string, Account>;
}

export function namedIn(plan: {
  readonly people: readonly Person[];
  readonly accounts: readonly Account[];
}): NamedInPlan {
  return {
    people: uniqueIndex(plan.people, ({ id }) => id),
    accounts: uniqueIndex(plan.accounts, ({ id }) => id),
  };
}

/** The members by which an `ActionReason` refers to an allocation. */
export function placeOf({ allocationId, sourceAccountId }: SourceAllocationRequest) {
  return { accountId: sourceAccountId, allocationId };
}

/**
 * Reports a duplicate at its second and each later occurrence. One allocation can get both
 * duplicate reasons, and its amount counts towards the total all the same.
 */
export function reconcileAllocations(
  requestedAmount: number,
  allocations: readonly SourceAllocationRequest[],
): ActionReason[] {
  const reasons: ActionReason[] = [];
  const allocationIds = new Set<string>();
  const sourceAccountIds = new Set<string>();
  // Subtracted one by one, because a sum of cents could exceed `Number.MAX_SAFE_INTEGER`.
  let unallocated = requestedAmount;
  for (const allocation of sortedAllocations(allocations)) {
    const { allocationId, sourceAccountId } = allocation;
    const place = placeOf(allocation);
    if (allocationIds.has(allocationId)) {
      reasons.push(createActionReason('duplicate-allocation-id', place));
    }
    if (sourceAccountIds.has(sourceAccountId)) {
      reasons.push(createActionReason('duplicate-source-account', place));
    }
    allocationIds.add(allocationId);
    sourceAccountIds.add(sourceAccountId);
    unallocated -= allocation.requestedAmount;
  }
  // Both too much and too little are a mismatch: 100 requested with allocations of 60 and 50
  // leaves −10. The reason names no allocation, because it concerns them all together.
  if (unallocated !== 0) reasons.push(createActionReason('allocation-total-mismatch'));
  return reasons;
}

/** Returns the date unchanged. Null if it is missing, invalid or outside the year. */
export function usableDate(executionDate: string | null | undefined, year: number): string | null {
  const date = executionDate ? parseCivilIsoDate(executionDate) : null;
  // For a missing or invalid date, `date?.year` is undefined and so equals no year. The result is
  // non-null exactly when `dateReasons` has no objection.
  return date?.year === year ? (executionDate ?? null) : null;
}

/**
 * Returns at most one reason, for the first check that fails. `kind` becomes the start of the
 * code, as in `qcd-date-missing`, so a new kind needs all three codes.
 */
export function dateReasons(
  kind: 'conversion' | 'qcd',
  executionDate: string | undefined,
  year: number,
): ActionReason[] {
  if (!executionDate) return [createActionReason(`${kind}-date-missing`)];
  const date = parseCivilIsoDate(executionDate);
  if (date === null) return [createActionReason(`${kind}-date-invalid`)];
  return date.year === year ? [] : [createActionReason(`${kind}-date-outside-action-year`)];
}

export function actionPersonReasons(
  request: NamedActionRequest,
  personId: string,
  { people }: NamedInPlan,
  { personAliveEvidence }: RetirementActionEligibilityContext,
): ActionReason[] {
  if (!people.has(personId)) return [createActionReason('person-not-found', { personId })];
  const evidence = evidenceOfAction(request, personAliveEvidence);
  // Also true if there is no evidence at all. Missing evidence, or evidence about somebody else,
  // is reported as a missing fact and not as a death.
  if (evidence?.personId !== personId) {
    return [createActionReason('required-facts-missing', { personId })];
  }
  return evidence.alive ? [] : [createActionReason('person-not-alive', { personId })];
}
