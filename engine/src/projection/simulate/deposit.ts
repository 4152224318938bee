import type { PassState } from '../annualPass/passState.ts';
import type { RunFacts } from '../annualPass/yearFacts.ts';

export const UNASSIGNED_CASH_WARNING =
  'Surplus cash had no cash/taxable account to land in; tracked as unassigned (0% growth).';

/**
 * Deposits cash in an account of type `cash`, or else in a taxable account. If the plan has
 * neither, the cash becomes `unassignedCash`.
 */
export function deposit(
  { surplusDepositTarget: target }: Pick<RunFacts, 'surplusDepositTarget'>,
  state: Pick<PassState, 'scalars' | 'warnings'>,
  amount: number,
): void {
  if (amount <= 0) return;
  if (target === null) {
    state.warnings.add(UNASSIGNED_CASH_WARNING);
    state.scalars.unassignedCash += amount;
    return;
  }
  target.balance += amount;
  if (target.account.type === 'taxable') target.costBasis += amount;
}
