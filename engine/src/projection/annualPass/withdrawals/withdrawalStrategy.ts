/*
 * Turns the household's chosen order into one that `YearWithdrawals` can follow. Sequential and
 * proportional orders pass unchanged; a bracket becomes a cap in dollars, sized as a Roth
 * conversion up to its top would be.
 */
import type { WithdrawalStrategy } from '../../../model/strategies.ts';
import { type SizingYear, sizeRothConversion } from '../conversions/conversionSizing.ts';
import type { ResolvedWithdrawalStrategy } from './yearWithdrawals.ts';

export const BAD_BRACKET_WARNING =
  'The bracket-targeted withdrawal strategy names an unknown bracket; sequential order was used.';

/** The order in which a year's withdrawals come out of the accounts. */
export function annualWithdrawalStrategy(
  order: WithdrawalStrategy,
  readSizing: () => SizingYear,
): { readonly strategy: ResolvedWithdrawalStrategy; readonly warning: string | null } {
  // Returns before `readSizing` is called, so the other modes need no sizing figures.
  if (order.mode !== 'bracketTargeted') return { strategy: order, warning: null };
  const target = { target: 'topOfBracket', targetValue: order.bracketPct } as const;
  const sized = sizeRothConversion(target, readSizing());
  if (!sized.ok && sized.reason === 'bad_target') {
    return { strategy: { mode: 'sequential' }, warning: BAD_BRACKET_WARNING };
  }
  // Any other failure gives a cap of zero: traditional money then waits until after Roth, without
  // a warning.
  const traditionalCap = sized.ok ? sized.amount : 0;
  return { strategy: { mode: 'bracketTargeted', traditionalCap }, warning: null };
}
