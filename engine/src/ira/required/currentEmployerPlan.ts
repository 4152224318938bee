import type {
  BalanceAccount,
  RothAccount,
  TraditionalAccount,
} from '../../model/balanceAccounts.ts';

export type EmployerPlanAccount = TraditionalAccount | RothAccount;

/**
 * Whether something was paid into an account this year, or into another account of the same owner
 * in the same employer's plan. The owner is then taken to work there still, so that nothing has to
 * leave the plan before the year of retirement (IRC § 401(a)(9)(C)(i)(II)). Owners are taken to
 * hold no more than 5 % of their employer.
 */
export function isCurrentEmployersPlan(
  account: BalanceAccount,
  paidThisYear: readonly EmployerPlanAccount[],
): boolean {
  return paidThisYear.some(
    ({ id, ownerPersonId, employerPlanId }) =>
      id === account.id ||
      (employerPlanId !== undefined &&
        'employerPlanId' in account &&
        employerPlanId === account.employerPlanId &&
        ownerPersonId === account.ownerPersonId),
  );
}
