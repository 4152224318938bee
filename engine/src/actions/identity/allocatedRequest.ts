/*
 * Turns a checked candidate into a request with ids, or into a blocked result that says why not.
 * The action id is derived from the facts and the allocation ids from the action id; then all of
 * them are compared with the ids of the plan. Only after that is the request built by the caller's
 * `requestOf` and parsed by the schema. Each step that fails returns at once, so unlike the checks
 * of the intent, the issues here come from one step only.
 */
import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import { deriveActionStructuralId } from '../../foundation/structuralIds.ts';
import type { PositiveUsdCents } from '../../model/fieldKinds.ts';
import type { Plan } from '../../model/planSchema.ts';
import {
  type RetirementActionRequest,
  retirementActionRequestSchema,
} from '../../model/retirementActions.ts';
import { type AllocatorIssue, invalidIntent } from './allocatorIssue.ts';
import { completeAllocatorIdentityNamespace } from './identityNamespace.ts';

export type AllocationResult =
  | {
      readonly status: 'blocked';
      readonly request: null;
      /** In the order in which they were found. */
      readonly issues: readonly AllocatorIssue[];
    }
  | {
      readonly status: 'allocated';
      readonly request: RetirementActionRequest;
      readonly evidence: AllocationEvidence;
    };

/**
 * States what the ids rest on, so that a reader of the result need not know the rules of sorting
 * and derivation.
 */
export interface AllocationEvidence {
  readonly policy: 'explicitStablePlanIdsOnly';
  readonly planId: string;
  readonly personId: string;
  readonly sourceAccountIds: readonly string[];
  readonly destinationRothAccountId: string | null;
  readonly sourceCanonicalOrder: 'utf16AccountId';
  readonly generatedAllocationOrder: 'utf16AllocationId';
}

export interface CandidateSource {
  readonly sourceAccountId: string;
  readonly requestedAmount: PositiveUsdCents;
}

interface IdentifiedSource extends CandidateSource {
  readonly allocationId: string;
}

/** An action whose person, accounts and amounts were found sound. */
interface Candidate {
  /** Everything that identifies the action. Its id depends on the order of the members. */
  readonly facts: unknown;
  /**
   * The message of the issue if no id can be derived from `facts`.
   */
  readonly unserializable: string;
  readonly personId: string;
  /** In the order of account ids. */
  readonly sources: readonly CandidateSource[];
  readonly destinationRothAccountId: string | null;
  /**
   * Runs only once the ids are known to be free. Its result is unknown because the schema has yet
   * to judge it.
   */
  readonly requestOf: (actionId: string, allocations: readonly IdentifiedSource[]) => unknown;
}

/**
 * Derives the ids of an action from its facts alone. If an id is already taken, the action is
 * refused, because no other id would follow from its facts.
 */
export function allocatedRequest(plan: Plan, candidate: Candidate): AllocationResult {
  const identity = identityOf(candidate);
  if (identity === null) return blocked([invalidIntent('$', candidate.unserializable)]);
  const { actionId, allocations } = identity;

  // The namespace is rejected as a whole if the plan's filing sources clash, since an incomplete
  // set of ids could not show that a new id is free.
  const namespace = completeAllocatorIdentityNamespace(plan);
  if (namespace.status === 'rejected') return blocked([namespace.rejection]);
  const ids = [
    { field: 'actionId', id: actionId },
    ...allocations.map(({ allocationId }) => ({ field: 'allocationId', id: allocationId })),
  ];
  // Every collision is reported, not just the first.
  const collisions = ids.filter(({ id }) => namespace.reserved.has(id)).map(collisionIssue);
  if (collisions.length > 0) return blocked(collisions);

  // `safeParse` returns the problems instead of throwing them, and the request passed on is the
  // output of the schema rather than the object built by the caller.
  const { data: request, error } = retirementActionRequestSchema.safeParse(
    candidate.requestOf(actionId, allocations),
  );
  if (error !== undefined) {
    // All problems go into the text of one issue. A problem at the path `purpose`, `kind` reads
    // `purpose.kind: ` and its message; one with an empty path begins with `$`.
    const problems = error.issues.map(({ path, message }) => {
      return `${path.length === 0 ? '$' : path.map(String).join('.')}: ${message}`;
    });
    return blocked([invalidIntent('$', problems.join('; '))]);
  }
  const { personId, sources, destinationRothAccountId } = candidate;
  return {
    status: 'allocated',
    request,
    evidence: {
      policy: 'explicitStablePlanIdsOnly',
      planId: plan.id,
      personId,
      sourceAccountIds: sources.map(({ sourceAccountId }) => sourceAccountId),
      destinationRothAccountId,
      sourceCanonicalOrder: 'utf16AccountId',
      generatedAllocationOrder: 'utf16AllocationId',
    },
  };
}

export function blocked(issues: readonly AllocatorIssue[]): AllocationResult {
  return { status: 'blocked', request: null, issues };
}

function identityOf({
  facts,
  sources,
}: Candidate): { actionId: string; allocations: IdentifiedSource[] } | null {
  try {
    // The action id must come first because it is part of each allocation id. The same account and
    // amount in an action with another id thus enter the derivation with different values.
    const actionId = deriveActionStructuralId('retirement-action-candidate', [facts]);
    const allocations = sources
      .map(({ sourceAccountId, requestedAmount }) => ({
        allocationId: deriveActionStructuralId('retirement-action-allocation', [
          actionId,
          sourceAccountId,
          requestedAmount,
        ]),
        sourceAccountId,
        requestedAmount,
      }))
      .sort((a, b) => compareCodeUnits(a.allocationId, b.allocationId));
    // The allocations are now in the order of their own ids, which can differ from the order of
    // `sources`. An allocation must be matched to its source by `sourceAccountId`, not by
    // position.
    return { actionId, allocations };
  } catch {
    // Any error thrown during the derivation ends here as null, which the caller reports with the
    // candidate's `unserializable` message.
    return null;
  }
}

/**
 * The field is `allocationId` for every source alike, so only the id in `detail` tells which
 * allocation collided.
 */
function collisionIssue({ field, id }: { field: string; id: string }): AllocatorIssue {
  return {
    kind: 'generatedIdentityCollision',
    field,
    reason: null,
    detail: `The deterministic ${field} ${id} is already reserved by this Plan; the allocator will not suffix or replace it.`,
  };
}
