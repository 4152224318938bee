import type { YearTaxBase } from '../taxes/yearTaxBase.ts';
import type { YearOfRun } from '../yearFacts.ts';
import type { ResolvedWithdrawalStrategy } from './yearWithdrawals.ts';

/** The order in which a year's withdrawals come out of the accounts. */
export function annualWithdrawalStrategy(
  { plan }: YearOfRun,
  _taxBase: YearTaxBase,
  _totalRothConversionTaxable: number,
): { readonly strategy: ResolvedWithdrawalStrategy; readonly warning: string | null } {
  const { mode } = plan.strategies.withdrawalOrder;
  return { strategy: { mode: mode === 'bracketTargeted' ? 'sequential' : mode }, warning: null };
}
