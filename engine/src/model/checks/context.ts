import type { Account } from '../accounts.ts';
import type { Person } from '../household.ts';
import type { AddIssue } from '../planIssue.ts';
import type { Plan } from '../planSchema.ts';
import type { RetirementActionRequest } from '../retirementActions.ts';

/** One cross-field check. It tells all that it finds and never ends a parse. */
export type PlanCheck = (plan: Plan, addIssue: AddIssue, context: PlanCheckContext) => void;

/** Look-ups by id that the checks share. Of rows under one id, the last is the record. */
export interface PlanCheckContext {
  readonly personIds: ReadonlySet<string>;
  readonly personById: ReadonlyMap<string, Person>;
  readonly personIndexesById: ReadonlyMap<string, readonly number[]>;
  readonly accountById: ReadonlyMap<string, Account>;
  readonly accountTypeById: ReadonlyMap<string, Account['type']>;
  readonly accountIndexesById: ReadonlyMap<string, readonly number[]>;
  readonly actionIndexesById: ReadonlyMap<string, readonly number[]>;
  readonly actionReferencedPersonIds: ReadonlySet<string>;
  /** Named by an action, a lump-sum offer or election, or an annuity purchase. */
  readonly actionReferencedAccountIds: ReadonlySet<string>;
}

export function planCrossFieldContext(plan: Plan): PlanCheckContext {
  const { accounts, household, strategies } = plan;
  const { people } = household;
  const actions = strategies.retirementActions;
  return {
    personIds: new Set(people.map(({ id }) => id)),
    personById: new Map(people.map((person) => [person.id, person])),
    personIndexesById: indexesBy(people, ({ id }) => id),
    accountById: new Map(accounts.map((account) => [account.id, account])),
    accountTypeById: new Map(accounts.map(({ id, type }) => [id, type])),
    accountIndexesById: indexesBy(accounts, ({ id }) => id),
    actionIndexesById: indexesBy(actions, ({ actionId }) => actionId),
    actionReferencedPersonIds: new Set(actions.flatMap(actingPerson)),
    actionReferencedAccountIds: new Set([
      ...actions.flatMap(accountsOfAction),
      ...accounts.flatMap(accountsOfAccountEvents),
    ]),
  };
}

/** The list indexes of all records under one key, keys in order of first appearance. */
export function indexesBy<Item>(
  items: readonly Item[],
  keyOf: (item: Item) => string,
): Map<string, number[]> {
  const indexes = new Map<string, number[]>();
  for (const [index, item] of items.entries()) {
    const key = keyOf(item);
    const found = indexes.get(key);
    if (found === undefined) indexes.set(key, [index]);
    else found.push(index);
  }
  return indexes;
}

/** Every row whose key another row carries too. */
export function repeatedRows(
  indexesByKey: ReadonlyMap<string, readonly number[]>,
): (readonly [key: string, index: number])[] {
  return [...indexesByKey].flatMap(([key, indexes]) =>
    indexes.length > 1 ? indexes.map((index) => [key, index] as const) : [],
  );
}

function actingPerson(action: RetirementActionRequest): string[] {
  switch (action.kind) {
    case 'qcd':
      return [action.donorPersonId];
    case 'ordinaryWithdrawal':
    case 'rothConversion':
      return [action.personId];
    default:
      return [];
  }
}

function accountsOfAction(action: RetirementActionRequest): string[] {
  switch (action.kind) {
    case 'qcd':
      return [action.allocation.sourceAccountId];
    case 'ordinaryWithdrawal':
      return action.allocations.map(({ sourceAccountId }) => sourceAccountId);
    case 'rothConversion':
      return [
        ...action.allocations.map(({ sourceAccountId }) => sourceAccountId),
        action.destinationRothAccountId,
      ];
    default:
      return [];
  }
}

function accountsOfAccountEvents(account: Account): string[] {
  if (account.type === 'pension') {
    const { id, lumpSumOffer, lumpSumElection } = account;
    if (lumpSumElection !== undefined) return [id, lumpSumElection.rolloverAccountId];
    return lumpSumOffer === undefined ? [] : [id];
  }
  if (account.type === 'annuity' && account.purchase !== undefined) {
    return [account.id, account.purchase.fundingAccountId];
  }
  return [];
}
