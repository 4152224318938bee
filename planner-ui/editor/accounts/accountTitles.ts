import type { Account } from '#engine/model/plan.ts';
import type { Option } from '../../kit/option.ts';
import { ordinalSuffixes } from '../../planFields/ordinalSuffixes.ts';

/** The name of each account, with a number where several of its type share it. */
export function accountTitles(accounts: readonly Account[]): readonly string[] {
  const suffixes = ordinalSuffixes(accounts.map(({ type, name }) => `${type} ${name}`));
  return accounts.map(({ name }, index) => `${name}${suffixes[index]}`);
}

/** A choice between some of the accounts, under the titles that they have in the list of all. */
export function accountOptions(
  accounts: readonly Account[],
  isOffered: (account: Account) => boolean,
): readonly Option<string>[] {
  const titles = accountTitles(accounts);
  return accounts.flatMap((account, index) =>
    isOffered(account) ? { value: account.id, label: titles[index] ?? account.name } : [],
  );
}
