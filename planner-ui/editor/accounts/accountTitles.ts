import type { Account } from '#engine/model/plan.ts';
import { ACCOUNT_LABEL } from '#report-model/planLabels.ts';
import type { Option } from '../../kit/option.ts';
import { ordinalSuffixes } from '../../planFields/ordinalSuffixes.ts';

/** The name of each account, with a number where several of its type share it. */
export function accountTitles(accounts: readonly Account[]): readonly string[] {
  const suffixes = ordinalSuffixes(accounts.map(({ type, name }) => `${type} ${name}`));
  return accounts.map(({ name }, index) => `${name}${suffixes[index]}`);
}

/**
 * Options for a choice between some of the accounts, with the same titles as in the list of all
 * accounts. The label also names the type if accounts of several types share the name.
 */
export function accountOptions(
  accounts: readonly Account[],
  isOffered: (account: Account) => boolean,
): readonly Option<string>[] {
  const titles = accountTitles(accounts);
  const types = Map.groupBy(accounts, ({ name }) => name);
  return accounts.flatMap((account, index) => {
    if (!isOffered(account)) return [];
    const isOneType = types.get(account.name)?.every(({ type }) => type === account.type);
    const title = titles[index] ?? account.name;
    return {
      value: account.id,
      label: isOneType ? title : `${title}, ${ACCOUNT_LABEL[account.type]}`,
    };
  });
}
