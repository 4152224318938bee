import { deriveActionStructuralId } from '../../foundation/structuralIds.ts';

/** One movement of an owned IRA, as the year's journal knows it. */
export interface IraMovement {
  readonly planId: string;
  readonly taxYear: number;
  readonly producerOccurrenceKey: string;
  readonly occurrenceKind: string;
  readonly sourceAccountId: string;
  readonly mutationOrdinal: number;
}

export interface ReplayAllocationIdentity {
  readonly actionId: string;
  readonly allocationId: string;
}

/** Derives the ids by which a year and its replay refer to the same movement. */
export function deriveOwnedNonRothIraReplayAllocationIdentity(
  movement: IraMovement,
): ReplayAllocationIdentity {
  const { planId, taxYear, producerOccurrenceKey, occurrenceKind } = movement;
  const actionId = deriveActionStructuralId('projection-owned-ira-runtime-replay-action', [
    planId,
    taxYear,
    producerOccurrenceKey,
    occurrenceKind,
  ]);
  const allocationId = deriveActionStructuralId('projection-owned-ira-runtime-replay-allocation', [
    actionId,
    movement.sourceAccountId,
    movement.mutationOrdinal,
  ]);
  return { actionId, allocationId };
}
