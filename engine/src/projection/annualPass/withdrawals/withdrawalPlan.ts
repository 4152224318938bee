/*
 * Turns the bare amounts of a `YearWithdrawals` into a plan by account and by category, with gains
 * and basis sales. `annualWithdrawalPlan` draws for one need and records it at once.
 * `recordWithdrawals` also serves a caller that has its own instance and has drawn already; it
 * reads the figures of the latest draw.
 */
import { aggregateBasisSale, type BasisSale } from '../ledger/aggregateBasisSale.ts';
import { type WithdrawalSources, YearWithdrawals } from './yearWithdrawals.ts';

export interface WithdrawalsByCategory {
  cash: number;
  /** Includes an employer's shares. */
  taxable: number;
  traditional: number;
  roth: number;
  hsa: number;
  total: number;
}

export interface WithdrawalPlan {
  readonly byCategory: Readonly<WithdrawalsByCategory>;
  /** Contains only accounts from which something is withdrawn. */
  readonly byAccountId: ReadonlyMap<string, number>;
  readonly realizedGains: number;
  /** Keyed by account id. Contains every taxable account, even if nothing is withdrawn from it. */
  readonly taxableSales: ReadonlyMap<string, BasisSale>;
  readonly shortfall: number;
  /**
   * Already contained in the amounts by account and category, so it must not be added to them.
   */
  readonly reserveUsed: number;
}

/** Plans the withdrawals that meet one need. Changes no balance. */
export function annualWithdrawalPlan(
  sources: WithdrawalSources & { readonly needPlanDollars: number },
): WithdrawalPlan {
  const withdrawals = new YearWithdrawals(sources);
  withdrawals.draw(sources.needPlanDollars);
  return recordWithdrawals(sources, withdrawals);
}

/**
 * `states` must be the rows from which the withdrawals were built, in the same order, because
 * amounts are matched to accounts by place alone.
 */
export function recordWithdrawals(
  { states }: Pick<WithdrawalSources, 'states'>,
  { amounts, shortfall, reserveUsed }: YearWithdrawals,
): WithdrawalPlan {
  const byCategory = { cash: 0, taxable: 0, traditional: 0, roth: 0, hsa: 0, total: 0 };
  const byAccountId = new Map<string, number>();
  const taxableSales = new Map<string, BasisSale>();
  let realizedGains = 0;
  for (const [place, { account, balance, costBasis }] of states.entries()) {
    const amount = amounts[place] ?? 0;
    if (account.type === 'taxable') {
      // Comes before the check for an empty amount, so that an untouched account gets its entry
      // too.
      const sale = aggregateBasisSale({
        openingFairMarketValue: balance,
        openingCostBasis: costBasis,
        saleProceeds: Math.min(balance, amount),
      });
      taxableSales.set(account.id, sale);
      realizedGains += sale.realizedCapitalGainOrLoss;
    } else if (account.type === 'equityComp' && balance > 0) {
      // Selling 50 of shares worth 100 with a basis of 40 gains 50 * (1 - 0.4) = 30. A basis above
      // the balance counts as equal to it, so shares never show a loss.
      realizedGains += amount * (1 - Math.min(1, costBasis / balance));
    }
    if (amount <= 0) continue;
    byCategory[account.type === 'equityComp' ? 'taxable' : account.type] += amount;
    byAccountId.set(account.id, amount);
  }
  const { cash, taxable, traditional, roth, hsa } = byCategory;
  // Summed from the finished categories; `total` stays zero during the loop.
  byCategory.total = cash + taxable + traditional + roth + hsa;
  return { byCategory, byAccountId, realizedGains, taxableSales, shortfall, reserveUsed };
}
