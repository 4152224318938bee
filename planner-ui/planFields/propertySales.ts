import type { IncomeStream, Plan, Property } from '#engine/model/plan.ts';

// A plan may leave open in which property its people live, and never says from which one a rent
// comes. The functions in this file guess both, mostly from names.

const RENTED = /\brent/i;
const LIVED_IN = /\b(home|house|residence)\b/i;

/**
 * Lists what the plan may have left out of the sale of `property`: a next home to pay for, and the
 * end of the property's rents.
 */
export function leftOutOfSale(
  { accounts, incomes }: Plan,
  property: Property,
  saleYear: number,
): readonly string[] {
  const isOnly = accounts.filter(({ type }) => type === 'property').length === 1;
  return [
    ...(isLivedIn(property, isOnly) ? ['a next home to pay for'] : []),
    ...incomes.flatMap((income) =>
      isRentAfter(income, saleYear) ? [`the end of “${income.label}”`] : [],
    ),
  ];
}

/** The sale of a property after which `income` goes on, although it may be the property's rent. */
export function saleBeforeEndOf(
  { accounts }: Plan,
  income: IncomeStream,
): { readonly name: string; readonly year: number } | undefined {
  return accounts
    .flatMap((account) =>
      account.type === 'property' && account.plannedSaleYear !== null && !isLivedIn(account)
        ? [{ name: account.name, year: account.plannedSaleYear }]
        : [],
    )
    .find(({ year }) => isRentAfter(income, year));
}

/**
 * Whether the plan has rent or the sale of a property whose gain it taxes. The state in which the
 * property lies can tax both, wherever the owners live.
 */
export function hasPropertyIncome({ accounts, incomes }: Plan, startYear: number): boolean {
  return (
    accounts.some(
      (account) =>
        account.type === 'property' &&
        account.plannedSaleYear !== null &&
        account.costBasis !== undefined,
    ) || incomes.some((income) => isRentAfter(income, startYear - 1))
  );
}

function isLivedIn({ name, primaryResidence }: Property, isOnly = false): boolean {
  return primaryResidence ?? (!RENTED.test(name) && (isOnly || LIVED_IN.test(name)));
}

function isRentAfter(
  income: IncomeStream,
  year: number,
): income is Extract<IncomeStream, { type: 'recurring' }> {
  return (
    income.type === 'recurring' &&
    RENTED.test(income.label) &&
    (income.endYear === null || income.endYear > year)
  );
}
