/**
 * Prices the needs that the search for a year's withdrawals tries. `price` returns only a few
 * figures, because a search tries many needs. `record` returns everything about the accepted one.
 */
export interface FundingYear<Evaluation> {
  price(request: FundingRequest): FundingPrice;
  record(request: FundingRequest): Evaluation;
}

export interface FundingRequest {
  /** The amount to withdraw from the accounts. */
  readonly need: number;
  /**
   * The cash that is available before the search for withdrawals, with the coordinated draw of
   * reverse mortgages.
   */
  readonly cashInflows: number;
  /** Whether health premiums count without the credit that the income would allow. */
  readonly forceGrossAca: boolean;
}

export interface FundingPrice {
  /**
   * What the accounts would have to pay, including the taxes, penalties and premiums that result
   * from withdrawing `need`.
   */
  readonly requiredNeed: number;
  readonly shortfall: number;
  /** The year's costs and contributions, without taxes and penalties. */
  readonly spendingBeforeTax: number;
  readonly healthcare: number;
  /** Whether the income is too high for a premium tax credit. Null if no credit was priced. */
  readonly overCliff: boolean | null;
  readonly hasSupportCodes: boolean;
}
