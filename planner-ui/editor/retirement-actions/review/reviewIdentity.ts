import { personOfRequest } from '#engine/actions/publication/actionRecord.ts';
import type { Account, Person, Plan, RetirementActionRequest } from '#engine/model/plan.ts';

/** The person and the accounts that an action names. */
interface IdentityReferences {
  readonly personId: string;
  readonly sourceAccountIds: readonly string[];
  readonly destinationRothAccountId: string | null;
}

/**
 * The person and the accounts that an action names. Null for a yearly total, which names nobody.
 */
export function actionIdentityReferences(
  action: RetirementActionRequest,
): IdentityReferences | null {
  const personId = personOfRequest(action);
  if (personId === null) return null;
  return {
    personId,
    sourceAccountIds: sourceAccountIdsOf(action),
    destinationRothAccountId:
      action.kind === 'rothConversion' ? action.destinationRothAccountId : null,
  };
}

/**
 * The accounts in the action's own order, because the id of a review's evidence depends on the
 * order.
 */
function sourceAccountIdsOf(action: RetirementActionRequest): readonly string[] {
  if (action.kind === 'qcd') return [action.allocation.sourceAccountId];
  return 'allocations' in action
    ? action.allocations.map(({ sourceAccountId }) => sourceAccountId)
    : [];
}

interface IdentityRecords {
  readonly person: Person;
  readonly sourceAccounts: readonly Account[];
  readonly destinationRothAccount: Account | null;
}

/** The records with these ids. Null if one of the ids does not stand for exactly one record. */
export function reviewedIdentityRecords(
  { household, accounts }: Plan,
  { personId, sourceAccountIds, destinationRothAccountId }: IdentityReferences,
): IdentityRecords | null {
  const named = [...sourceAccountIds, destinationRothAccountId].filter((id) => id !== null);
  const [person, ...namesakes] = household.people.filter(({ id }) => id === personId);
  const found = named.map((id) => accounts.filter((account) => account.id === id));
  if (person === undefined || namesakes.length > 0) return null;
  if (found.some(({ length }) => length !== 1)) return null;
  const records = found.flat();
  return {
    person,
    sourceAccounts: records.slice(0, sourceAccountIds.length),
    destinationRothAccount: records[sourceAccountIds.length] ?? null,
  };
}

/** The linked action's id: a conversion and the withdrawal that pays its tax name each other. */
export function linkedActionId(action: RetirementActionRequest): string | null {
  if (action.kind === 'rothConversion' && action.taxFunding.kind === 'linkedWithdrawal') {
    return action.taxFunding.withdrawalActionId;
  }
  if (action.kind === 'ordinaryWithdrawal' && action.purpose.kind === 'taxPayment') {
    return action.purpose.referenceId ?? null;
  }
  return null;
}
