/**
 * What the search for a year's withdrawals asks of the year: the price of every need that it tries.
 * A price is five figures, since a search tries many; what the accepted need brings is recorded once.
 */
export interface FundingYear<Evaluation> {
  price(request: FundingRequest): FundingPrice;
  record(request: FundingRequest): Evaluation;
}

export interface FundingRequest {
  /** What the accounts are to give. */
  readonly need: number;
  /** What comes in without them. */
  readonly cashInflows: number;
  /** Whether health premiums count without the credit that the income would allow. */
  readonly forceGrossAca: boolean;
}

export interface FundingPrice {
  /** The need that the taxes, penalties and premiums of these withdrawals leave. */
  readonly requiredNeed: number;
  readonly shortfall: number;
  /** The year's costs and contributions, without taxes and penalties. */
  readonly spendingBeforeTax: number;
  readonly healthcare: number;
  /** Null: no premium credit was priced. */
  readonly overCliff: boolean | null;
  readonly hasSupportCodes: boolean;
}
