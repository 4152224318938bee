import { compareCodeUnits } from '#engine/foundation/codeUnitOrder.ts';
import type { Account } from '#engine/model/plan.ts';
import type { Option } from '../../kit/option.ts';

/** Options for a choice of accounts. Labels contain the id, because names may be equal. */
export function accountChoices(accounts: readonly Account[]): readonly Option<string>[] {
  return accounts
    .toSorted((a, b) => compareCodeUnits(a.id, b.id))
    .map((account) => ({ value: account.id, label: accountLabel(account) }));
}

function accountLabel(account: Account): string {
  const { id, name, type } = account;
  const kind = type === 'traditional' || type === 'roth' ? `${type}/${account.kind}` : type;
  return `${name} (${kind}; ID ${id})`;
}
