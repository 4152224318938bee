/*
 * Turns a plan into id indexes and sets of referenced ids, so that checks need not search the
 * plan's rows themselves. Single-row maps collapse repeated ids, while the index lists keep the
 * positions of the rows, which a search for duplicates needs. The reference sets are gathered from
 * actions and account events and tell such a search which ids matter.
 */
import type { Account } from '../accounts.ts';
import type { Person } from '../household.ts';
import type { Plan } from '../planSchema.ts';
import type { RetirementActionRequest } from '../retirementActions.ts';
import { indexesBy } from './repeats.ts';

/**
 * Look-ups by id that the checks share. If several rows have the same id, look-ups of a single row
 * return the last one.
 */
export interface PlanCheckContext {
  readonly personIds: ReadonlySet<string>;
  readonly personById: ReadonlyMap<string, Person>;
  readonly personIndexesById: ReadonlyMap<string, readonly number[]>;
  readonly accountById: ReadonlyMap<string, Account>;
  readonly accountTypeById: ReadonlyMap<string, Account['type']>;
  readonly accountIndexesById: ReadonlyMap<string, readonly number[]>;
  readonly actionIndexesById: ReadonlyMap<string, readonly number[]>;
  /**
   * Taken from the actions as entered, so an id here need not belong to a person in the plan.
   */
  readonly actionReferencedPersonIds: ReadonlySet<string>;
  /** Accounts in an action, a lump-sum offer or election, or an annuity purchase. */
  readonly actionReferencedAccountIds: ReadonlySet<string>;
}

/**
 * Builds new collections on each call, so a context does not follow later additions to the plan's
 * lists or removals from them.
 */
export function planCrossFieldContext(plan: Plan): PlanCheckContext {
  const { accounts } = plan;
  const { people } = plan.household;
  const actions = plan.strategies.retirementActions;
  return {
    personIds: new Set(people.map(({ id }) => id)),
    personById: new Map(people.map((person) => [person.id, person])),
    personIndexesById: indexesBy(people, ({ id }) => id),
    accountById: new Map(accounts.map((account) => [account.id, account])),
    accountTypeById: new Map(accounts.map(({ id, type }) => [id, type])),
    accountIndexesById: indexesBy(accounts, ({ id }) => id),
    actionIndexesById: indexesBy(actions, ({ actionId }) => actionId),
    actionReferencedPersonIds: new Set(actions.flatMap(peopleOfAction)),
    actionReferencedAccountIds: new Set([
      ...actions.flatMap(accountsOfAction),
      ...accounts.flatMap(accountsOfAccountEvents),
    ]),
  };
}

function peopleOfAction(action: RetirementActionRequest): string[] {
  switch (action.kind) {
    case 'qcd':
      return [action.donorPersonId];
    case 'ordinaryWithdrawal':
    case 'rothConversion':
      return [action.personId];
    // An empty array adds nothing to the set, because `flatMap` flattens it away.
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
      // A conversion touches the accounts it draws on and the Roth account it fills, so both sides
      // count as referenced.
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
    // An election takes precedence over an offer, since it also names the account that receives
    // the rollover; an offer alone refers just to the pension.
    if (lumpSumElection !== undefined) return [id, lumpSumElection.rolloverAccountId];
    return lumpSumOffer === undefined ? [] : [id];
  }
  if (account.type === 'annuity' && account.purchase !== undefined) {
    return [account.id, account.purchase.fundingAccountId];
  }
  return [];
}
