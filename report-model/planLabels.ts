import type { Account, IncomeStream, Plan } from '#engine/model/plan.ts';

// What reports and screens say about the people, accounts and incomes of a plan.

export const ACCOUNT_LABEL: Readonly<Record<Account['type'], string>> = {
  cash: 'Cash',
  taxable: 'Brokerage',
  equityComp: 'Equity comp',
  traditional: 'Traditional',
  roth: 'Roth',
  hsa: 'HSA',
  pension: 'Pension',
  annuity: 'Annuity',
  property: 'Property',
  debt: 'Debt',
};

/**
 * The owner's name, or `fallback` if there is no such person, as for an account of the whole
 * household.
 */
export function ownerName(
  { household }: Pick<Plan, 'household'>,
  personId: string | null,
  fallback = household.people.length > 1 ? 'Joint' : 'Household',
): string {
  return household.people.find(({ id }) => id === personId)?.name ?? fallback;
}

/**
 * An account's balance today: the value of a property, and what is owed on a debt. 0 for pensions
 * and annuities, which have no balance.
 */
export function accountBalance(account: Account): number {
  switch (account.type) {
    case 'property':
      return account.value;
    case 'pension':
    case 'annuity':
      return 0;
    default:
      return account.balance;
  }
}

export function incomeLabel(plan: Pick<Plan, 'household'>, stream: IncomeStream): string {
  switch (stream.type) {
    case 'wages':
      return `Wages: ${ownerName(plan, stream.personId)}`;
    case 'socialSecurity':
      return `Social Security: ${ownerName(plan, stream.personId)}`;
    default:
      return stream.label;
  }
}
