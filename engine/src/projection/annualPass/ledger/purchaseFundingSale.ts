import type { Account } from '../../../model/accounts.ts';
import { aggregateBasisSale } from './aggregateBasisSale.ts';

/** An account, reduced by what earlier purchases of the year took out of it. */
export interface FundingState {
  readonly account: Readonly<Pick<Account, 'type'>>;
  readonly balance: number;
  readonly costBasis: number;
}

export interface PurchaseFundingSale {
  readonly capitalGainOrLoss: number;
  readonly closingCostBasis: number;
}

/**
 * What is sold out of an account to pay for an annuity or a bond ladder. Null where money is taken
 * without a sale; the cost basis then stays as it is.
 */
export function purchaseFundingSale(
  { account, balance, costBasis }: FundingState,
  funded: number,
): PurchaseFundingSale | null {
  if (account.type === 'taxable') {
    const sale = aggregateBasisSale({
      openingFairMarketValue: balance,
      openingCostBasis: costBasis,
      saleProceeds: funded,
    });
    return {
      capitalGainOrLoss: sale.realizedCapitalGainOrLoss,
      closingCostBasis: sale.remainingCostBasis,
    };
  }
  if (account.type === 'equityComp' && balance > 0) {
    const basisRatio = Math.min(1, costBasis / balance);
    return {
      capitalGainOrLoss: funded * (1 - basisRatio),
      closingCostBasis: Math.max(0, costBasis - funded * basisRatio),
    };
  }
  return null;
}
