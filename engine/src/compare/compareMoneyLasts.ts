import {
  type MoneyLastsFigures,
  moneyLasts,
  type ProjectedYears,
} from '../projection/moneyLasts.ts';
import { compareScalars } from './figures.ts';

/**
 * How many years longer the proposal's money lasts. If only one plan runs short of money, `delta`
 * is a lower or upper limit, as `bound` says. If neither plan runs short, `delta` is null.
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
