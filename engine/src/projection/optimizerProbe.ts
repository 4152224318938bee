import type { AcaCliffState } from './annualPass/healthcare/acaCliffState.ts';

/** Money that moved into an account, in the year's dollars. Negative if it moved out. */
export interface AccountMovement {
  readonly accountId: string;
  readonly amount: number;
}

/**
 * What an optimizer of conversions and withdrawals needs to know about a projected year, in that
 * year's dollars.
 */
export interface OptimizerProbe {
  readonly year: number;
  readonly committedActionAccountMovement: readonly AccountMovement[];
  readonly exogenousStrategyAccountMovement: readonly AccountMovement[];
  readonly exogenousStrategyProceeds: number;
  /** Cash from sold property and life insurance. */
  readonly unbucketedAssetCash: number;
  readonly forcedDistributionOrdinaryIncomeExclusion: number;
  readonly forcedDistributionCashDiversion: number;
  readonly committedConversionOrdinaryIncome: number;
  readonly committedActionProceeds: number;
  readonly ordinaryIncomeBase: number;
  readonly spendingNeed: number;
  readonly exogenousCash: number;
  readonly traditionalInflow: number;
  readonly otherInflow: number;
  readonly taxableInflow: number;
  readonly ssBenefits: number;
  readonly taxableSsBase: number;
  readonly ssProvisionalIncomeAddbacks: number;
  readonly magiTaxExemptInterest: number;
  readonly capitalGainsBase: number;
  readonly acaConversionMagiHeadroom: number | null;
  readonly incumbentModeledMagiBeforeTaxableWithdrawalGains: number;
  readonly incumbentTaxableWithdrawal: number;
  readonly acaModeledAllowablePtc: number | null;
  readonly acaCliffState: AcaCliffState | null;
  readonly incumbentRothConversion: number;
  readonly rothConversionTaxableFraction: number;
  readonly rmd: number;
  readonly rmdTaxable: number;
  readonly incumbentTraditionalDistribution: number;
  readonly traditionalWithdrawalTaxableFraction: number;
  readonly startTraditional: number;
  readonly inheritedDistribution: number;
  readonly startInheritedTraditional: number;
  readonly peopleAged65Plus: number;
  readonly ssa44IrmaaRedetermination: boolean;
}
