import type { Account } from '#engine/model/plan.ts';

type OrdinarySavings = Extract<Account, { type: 'cash' | 'taxable' | 'equityComp' }>;

/** Savings outside retirement and health savings accounts. Two people may own them together. */
export function isOrdinarySavings(account: Account): account is OrdinarySavings {
  return account.type === 'cash' || account.type === 'taxable' || account.type === 'equityComp';
}

type AllocatableAccount = Extract<Account, { type: 'taxable' | 'traditional' | 'roth' | 'hsa' }>;

/** Whether the account can be described as a mix of asset classes. */
export function isAllocatable(account: Account): account is AllocatableAccount {
  const { type } = account;
  return type === 'taxable' || type === 'traditional' || type === 'roth' || type === 'hsa';
}
