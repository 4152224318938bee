import type { Account } from '../model/accounts.ts';
import type { Plan } from '../model/planSchema.ts';

/**
 * Whether the plan has neither an income nor an account that is worth anything. Its results would
 * then say nothing.
 */
export function isPlanIncomplete({ incomes, accounts }: Plan): boolean {
  return incomes.length === 0 && !accounts.some(isFunded);
}

function isFunded(account: Account): boolean {
  switch (account.type) {
    case 'debt':
      return false;
    case 'property':
      return account.value > 0;
    case 'pension':
    case 'annuity':
      return account.monthlyAmount > 0;
    default:
      return account.balance > 0;
  }
}
