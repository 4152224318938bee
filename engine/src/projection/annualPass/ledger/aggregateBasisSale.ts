export interface BasisSaleInput {
  readonly openingFairMarketValue: number;
  readonly openingCostBasis: number;
  readonly saleProceeds: number;
}

export interface BasisSale extends BasisSaleInput {
  readonly recoveredCostBasis: number;
  /** Negative for a loss. */
  readonly realizedCapitalGainOrLoss: number;
  readonly remainingFairMarketValue: number;
  readonly remainingCostBasis: number;
}

/**
 * A sale out of an account that keeps one cost basis and no lots: it takes the same share of the
 * basis as of the value.
 */
export function aggregateBasisSale(input: BasisSaleInput): BasisSale {
  const value = checkedAmount('Opening fair market value', input.openingFairMarketValue);
  const basis = checkedAmount('Opening cost basis', input.openingCostBasis);
  const proceeds = checkedAmount('Sale proceeds', input.saleProceeds);
  if (proceeds > value) {
    throw new RangeError('Sale proceeds cannot exceed opening fair market value');
  }
  const recovered = recoveredBasis(value, basis, proceeds);
  return Object.freeze({
    openingFairMarketValue: value,
    openingCostBasis: basis,
    saleProceeds: proceeds,
    recoveredCostBasis: recovered,
    realizedCapitalGainOrLoss: proceeds - recovered,
    remainingFairMarketValue: value - proceeds,
    remainingCostBasis: basis - recovered,
  });
}

function recoveredBasis(value: number, basis: number, proceeds: number): number {
  if (proceeds === 0) return 0;
  return proceeds === value ? basis : basis * (proceeds / value);
}

function checkedAmount(label: string, amount: number): number {
  if (!Number.isFinite(amount) || amount < 0) {
    throw new RangeError(`${label} must be a finite nonnegative number`);
  }
  // Turns negative zero into zero, because exact comparisons distinguish them.
  return amount + 0;
}
