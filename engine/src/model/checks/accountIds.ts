import { duplicateAccountIdentityFacts, isLogicalBalanceAccount } from '../accountIdentity.ts';
import type { Account } from '../accounts.ts';
import type { AddIssue } from '../planIssue.ts';
import type { Plan } from '../planSchema.ts';
import { accountChannel, sharedIdGroups, sharedIdRenames } from '../sharedIds.ts';
import { planCrossFieldContext } from './context.ts';
import { describeSharedIdRows, sharedIdRemedy } from './sharedIdWords.ts';

/**
 * Refuses rows that share an id, and returns whether it refused any. There are two exceptions: rows
 * of one balance account that agree on what the account is, and pensions and annuities with the
 * same id, even if one property or debt has it, too. Both are refused if the id is in
 * `actionReferencedAccountIds`.
 */
export function checkAmbiguousAccountIds(
  plan: Plan,
  addIssue: AddIssue,
  { accountIndexesById, actionReferencedAccountIds } = planCrossFieldContext(plan),
): boolean {
  const { accounts } = plan;
  if (accountIndexesById.size === accounts.length) return false;
  const rows = accounts.map(({ id, type }) => ({ id, channel: accountChannel(type) }));
  const collisions = sharedIdGroups(rows, []);
  const collisionById = new Map(collisions.map((group) => [group.id, group]));
  const separated = new Set(sharedIdRenames(collisions).map(({ index }) => index));
  let ambiguous = false;
  const refuse = (indexes: readonly number[], message: string) => {
    ambiguous = true;
    for (const index of indexes) addIssue(['accounts', index, 'id'], message);
  };
  for (const [id, indexes] of accountIndexesById) {
    const collision = collisionById.get(id);
    if (collision !== undefined) {
      const colliding = collision.members.map(({ index }) => index);
      const types = colliding.flatMap((index) => accounts[index]?.type ?? []);
      refuse(
        colliding,
        `account id "${id}" is shared by ${describeSharedIdRows(types)}; ${sharedIdRemedy(types)}`,
      );
    }
    const rest = indexes.filter((index) => !separated.has(index));
    if (rest.length < 2) continue;
    const isNamed = actionReferencedAccountIds.has(id);
    if (isNamed || conflict(rest.flatMap((index) => accounts[index] ?? []))) {
      refuse(rest, `duplicate account id "${id}"`);
    }
  }
  return ambiguous;
}

/**
 * Whether rows with the same id contradict each other. Rows without an investable balance can only
 * contradict rows that have one.
 */
function conflict(rows: readonly Account[]): boolean {
  const balances = rows.filter(isLogicalBalanceAccount);
  if (balances.length === 0) return false;
  if (balances.length < rows.length) return true;
  const [first, ...others] = balances.map(duplicateAccountIdentityFacts);
  return others.some(
    (facts) => facts.length !== first?.length || facts.some((fact, index) => fact !== first[index]),
  );
}
