import type {
  BalanceAccount,
  RothAccount,
  TraditionalAccount,
} from '../../model/balanceAccounts.ts';

export type EmployerPlanAccount = TraditionalAccount | RothAccount;

/**
 * Whether an account belongs to the plan of an employer for whom its owner still works. Nothing has
 * to leave it before the year of retirement (IRC § 401(a)(9)(C)(i)(II)). Owners are taken to hold
 * no more than 5 % of their employer.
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
