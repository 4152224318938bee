import type { FilingStatus } from './filingStatus.ts';

/**
 * One tax year of a household as every calculator takes it. State income tax reads further members.
 */
export interface TaxInput extends FederalTaxInput {
  readonly stateHouseholdFacts?: FederalHouseholdFacts | undefined;
  /**
   * Returns the household facts that follow from the figures of the federal return. Given instead
   * of `stateHouseholdFacts` by callers that do not know these figures yet.
   */
  readonly householdFactsOf?: (
    federal: Readonly<Required<FederalHouseholdFacts>>,
  ) => FederalHouseholdFacts;
}

/** What a state's return takes over from the federal return. */
export interface FederalHouseholdFacts {
  readonly federalAgi?: number;
  readonly federalDeductionUsed?: number;
  readonly federalTaxableIncome?: number;
  readonly federalSeniorDeduction?: number;
  readonly federallyIncludedSocialSecurity?: number;
}

/** What the federal income tax reads of a household's year, in dollars of that year. */
export interface FederalTaxInput {
  readonly year: number;
  readonly filingStatus: FilingStatus;
  /** Without qualified dividends, and before any capital loss is deducted. */
  readonly ordinaryIncome: number;
  /** After the carried loss. Negative: the loss that is deducted from ordinary income. */
  readonly capitalGains: number;
  readonly qualifiedDividends?: number | undefined;
  readonly ssBenefits: number;
  readonly peopleAged65Plus: number;
  /**
   * Growth of the income-tax figures since the year for which they were published: see
   * `componentScale`.
   */
  readonly inflationScale?: number | undefined;
  readonly taxExemptInterest?: number | undefined;
  readonly foreignExclusionAddback?: number | undefined;
  /** What the net investment income tax adds back. If absent, `foreignExclusionAddback`. */
  readonly niitSection911A1NetAddback?: number | undefined;
  readonly itemizedDeductions?: ItemizedDeductions | undefined;
  readonly amtPreferenceItems?: number | undefined;
  /** Contained in `ordinaryIncome`, as `ordinaryDividends` are. */
  readonly taxableInterestIncome?: number | undefined;
  readonly ordinaryDividends?: number | undefined;
}

export interface ItemizedDeductions {
  readonly stateAndLocalTaxes: number;
  readonly mortgageInterest: number;
  readonly charitable: number;
}
