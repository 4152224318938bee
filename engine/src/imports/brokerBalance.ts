import { isLogicalBalanceAccount } from '../model/accountIdentity.ts';
import type { Account } from '../model/accounts.ts';
import type { BalanceAccount } from '../model/balanceAccounts.ts';
import type { BrokerAccountSummary } from './brokerAccounts.ts';

/** Writes what a broker's file says of an account into the plan's account, and nothing else. */
export function applyBrokerBalance<Row extends Account>(
  account: Row,
  { totalValue, costBasis }: Pick<BrokerAccountSummary, 'totalValue' | 'costBasis'>,
): Row {
  if (!isBalanceUpdatable(account)) return account;
  const hasBasis = account.type === 'taxable' || account.type === 'equityComp';
  return {
    ...account,
    balance: Math.max(0, totalValue),
    ...(hasBasis && costBasis !== null && { costBasis: Math.max(0, costBasis) }),
  };
}

/** Brokers report what is invested. The balance of a debt is none of theirs. */
export function isBalanceUpdatable(account: Account): account is BalanceAccount {
  return isLogicalBalanceAccount(account);
}
