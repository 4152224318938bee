import type { UsdCents } from '../../model/fieldKinds.ts';
import type { RetirementActionRequest } from '../../model/retirementActions.ts';
import { uniqueIndex } from './uniqueIndex.ts';

/** Facts about a plan's actions that only a run of the plan can provide. */
export interface RetirementActionRuntimeEvidence {
  readonly personAliveEvidence?: readonly PersonAliveEvidence[];
  readonly priorQcdOffsetEvidence?: readonly PriorQcdOffsetEvidence[];
  readonly ownerIraRmdSatisfactionEvidence?: readonly OwnerIraRmdSatisfactionEvidence[];
  readonly ownerAggregatedIraBasisEvidence?: readonly OwnerAggregatedIraBasisEvidence[];
}

interface ActionEvidence {
  readonly actionId: string;
  readonly evidenceId: string;
  readonly actionYear: number;
  /** Null for an action without a date. */
  readonly actionDate: string | null;
}

export interface PersonAliveEvidence extends ActionEvidence {
  readonly personId: string;
  readonly alive: boolean;
}

export interface PriorQcdOffsetEvidence extends ActionEvidence {
  readonly donorPersonId: string;
  /** What earlier gifts have used up of the donor's deducted contributions. */
  readonly priorOffsetApplied: UsdCents;
}

export interface OwnerIraRmdSatisfactionEvidence extends ActionEvidence {
  readonly personId: string;
  readonly requiredAmount: UsdCents;
  readonly distributedAmount: UsdCents;
}

export interface OwnerAggregatedIraBasisEvidence extends ActionEvidence {
  readonly personId: string;
  readonly basisAmount: UsdCents;
}

/**
 * Finds the entry about the requested action. Undefined if there is none or more than one, if its
 * year or date is not the requested one, or if its `evidenceId` is blank.
 */
export function evidenceOfAction<Evidence extends ActionEvidence>(
  request: RetirementActionRequest,
  entries: readonly Evidence[] = [],
): Evidence | undefined {
  const evidence = uniqueIndex(entries, ({ actionId }) => actionId).get(request.actionId);
  const isOfRequest =
    evidence !== undefined &&
    evidence.evidenceId.trim() !== '' &&
    evidence.actionYear === request.year &&
    evidence.actionDate === requestedDate(request);
  return isOfRequest ? evidence : undefined;
}

/** The action's date as it was entered, even if it is invalid. Null if there is none. */
export function requestedDate(request: RetirementActionRequest): string | null {
  return 'executionDate' in request ? (request.executionDate ?? null) : null;
}

export function isNonnegativeCentAmount(value: unknown): value is UsdCents {
  return Number.isSafeInteger(value) && (value as number) >= 0 && !Object.is(value, -0);
}
