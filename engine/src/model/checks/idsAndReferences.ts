/*
 * Checks the ids of retirement actions, people and accounts, the person ids that incomes and care
 * events refer to, and the number of people behind a joint filing status. Problems go to
 * `addIssue` with the path of the row or field concerned. The three checks for repeated ids also
 * return whether they found ambiguity, so that a caller can decide if looking rows up by id still
 * makes sense. Checks with a third parameter take their lookups from a shared context and build it
 * themselves if the caller passes none.
 */
import { duplicateAccountIdentityFacts } from '../accountIdentity.ts';
import type { Account } from '../accounts.ts';
import type { AddIssue, PlanPath } from '../planIssue.ts';
import type { Plan } from '../planSchema.ts';
import { accountChannel, sharedIdGroups, sharedIdRenames } from '../sharedIds.ts';
import { planCrossFieldContext, repeatedRows } from './context.ts';
import { describeSharedIdRows, sharedIdRemedy } from './sharedIdWords.ts';

/** Tells whether any action shares its id with another. */
export function checkDuplicateRetirementActionIds(
  plan: Plan,
  addIssue: AddIssue,
  { actionIndexesById } = planCrossFieldContext(plan),
): boolean {
  // The list has one entry per row, not per id: two actions with the id "pay" in rows 0 and 1 give
  // two issues.
  const duplicates = repeatedRows(actionIndexesById);
  for (const [id, index] of duplicates) {
    addIssue(
      ['strategies', 'retirementActions', index, 'actionId'],
      `duplicate retirement action id "${id}"`,
    );
  }
  return duplicates.length > 0;
}

/**
 * Other filing statuses are accepted with any number of people. The issue is put on the status,
 * not on the people, although a change to either would resolve it.
 */
export function checkFilingStatusPersonCount({ household }: Plan, addIssue: AddIssue): void {
  if (household.filingStatus === 'marriedFilingJointly' && household.people.length !== 2) {
    addIssue(['household', 'filingStatus'], 'marriedFilingJointly requires exactly two people');
  }
}

/** Tells whether an action names a person whose id several people carry. */
export function checkAmbiguousActionPersonIds(
  plan: Plan,
  addIssue: AddIssue,
  { personIndexesById, actionReferencedPersonIds } = planCrossFieldContext(plan),
): boolean {
  // A repeated person id that no action names is neither reported nor counted in the result.
  const duplicates = repeatedRows(personIndexesById).filter(([id]) =>
    actionReferencedPersonIds.has(id),
  );
  for (const [id, index] of duplicates) {
    addIssue(['household', 'people', index, 'id'], `duplicate person id "${id}"`);
  }
  return duplicates.length > 0;
}

/**
 * Several rows may describe one balance account, if they agree on what it is and nothing names it.
 * Tells whether any other rows share an id.
 */
export function checkAmbiguousAccountIds(
  plan: Plan,
  addIssue: AddIssue,
  { accountIndexesById, actionReferencedAccountIds } = planCrossFieldContext(plan),
): boolean {
  const { accounts } = plan;
  // With as many distinct ids as rows nothing repeats. Ids a, a, b give size 2 for 3 rows and go
  // on to the comparison below.
  if (accountIndexesById.size === accounts.length) return false;
  // No policies are passed, so the groups contain account rows alone.
  const collisions = sharedIdGroups(
    accounts.map(({ id, type }) => ({ id, channel: accountChannel(type) })),
    [],
  );
  const collisionById = new Map(collisions.map((group) => [group.id, group]));
  const separated = new Set(sharedIdRenames(collisions).map(({ index }) => index));
  let ambiguous = false;
  for (const [id, indexes] of accountIndexesById) {
    const collision = collisionById.get(id);
    if (collision !== undefined) {
      ambiguous = true;
      const types = collision.members.flatMap(({ index }) => accounts[index]?.type ?? []);
      const message = `account id "${id}" is shared by ${describeSharedIdRows(types)}; ${sharedIdRemedy(types)}`;
      for (const { index } of collision.members) addIssue(accountIdPath(index), message);
    }
    // Separated rows do not count as duplicates of those that remain: of the indexes 2, 5 and 7
    // with 5 separated, 2 and 7 are compared.
    const rest = indexes.filter((index) => !separated.has(index));
    if (rest.length < 2) continue;
    const rows = rest.flatMap((index) => accounts[index] ?? []);
    // If an action names the id, even rows that agree are refused, because the action could mean
    // either of them.
    if (actionReferencedAccountIds.has(id) || !describeOneAccount(rows)) {
      ambiguous = true;
      for (const index of rest) addIssue(accountIdPath(index), `duplicate account id "${id}"`);
    }
  }
  return ambiguous;
}

export function checkIncomePersonReferences(
  plan: Plan,
  addIssue: AddIssue,
  { personIds } = planCrossFieldContext(plan),
): void {
  for (const [index, income] of plan.incomes.entries()) {
    if (income.type !== 'wages' && income.type !== 'socialSecurity') continue;
    refuseUnknownPerson(income.personId, ['incomes', index, 'personId'], personIds, addIssue);
  }
}

export function checkCareEventPersonReferences(
  plan: Plan,
  addIssue: AddIssue,
  { personIds } = planCrossFieldContext(plan),
): void {
  for (const [index, { personId }] of plan.careEvents.entries()) {
    refuseUnknownPerson(personId, ['careEvents', index, 'personId'], personIds, addIssue);
  }
}

export function refuseUnknownPerson(
  id: string,
  path: PlanPath,
  personIds: ReadonlySet<string>,
  addIssue: AddIssue,
): void {
  if (!personIds.has(id)) addIssue(path, `unknown person id "${id}"`);
}

/** Rows that publish no balance never conflict among themselves. */
function describeOneAccount(rows: readonly Account[]): boolean {
  const balances = rows.filter(({ type }) => accountChannel(type) === 'balance');
  if (balances.length === 0) return true;
  const [first, ...others] = balances.map(duplicateAccountIdentityFacts);
  // Balance rows mixed with others are not one account: two of them and one other row give 2
  // against 3. Otherwise the facts must match the first row's in number and position.
  return (
    balances.length === rows.length &&
    others.every(
      (facts) =>
        facts.length === first?.length && facts.every((fact, index) => fact === first[index]),
    )
  );
}

function accountIdPath(index: number): PlanPath {
  return ['accounts', index, 'id'];
}
