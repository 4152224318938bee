import {
  type MoneyLastsFigures,
  moneyLasts,
  type ProjectedYears,
} from '../projection/moneyLasts.ts';
import { compareScalars } from './figures.ts';

/**
 * By how many years the money of the proposal lasts longer. Where one of them lasts to its end, it
 * might have lasted on, so the difference is a bound.
 */
export interface MoneyLastsComparison {
  readonly baseline: MoneyLastsFigures;
  readonly proposal: MoneyLastsFigures;
  readonly delta: number | null;
  readonly bound: 'bothFull' | 'atLeast' | 'atMost' | null;
}

export function compareMoneyLasts(
  baselineYears: ProjectedYears,
  proposalYears: ProjectedYears,
): MoneyLastsComparison {
  const baseline = moneyLasts(baselineYears);
  const proposal = moneyLasts(proposalYears);
  const baselineLasts = baseline.depletionYear === null;
  const proposalLasts = proposal.depletionYear === null;
  if (baselineLasts && proposalLasts) return { baseline, proposal, delta: null, bound: 'bothFull' };
  const { delta } = compareScalars(baseline.lastFundedYear, proposal.lastFundedYear);
  const bound = proposalLasts ? 'atLeast' : baselineLasts ? 'atMost' : null;
  return { baseline, proposal, delta, bound };
}
