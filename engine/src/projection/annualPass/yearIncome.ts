import type { AnnuityContractDistribution } from '../../income/annuityContractDistribution.ts';
import type { RetirementDistributionFact } from '../../tax/retirementDistributionFacts.ts';

/**
 * The year's income. The first half of a year's calculation adds to it, the second only reads it.
 */
export interface YearIncome {
  readonly incomes: IncomeTotals;
  /** Without qualified dividends and Social Security. */
  ordinaryIncome: number;
  privateRetirementOrdinary: number;
  publicPensionOrdinary: number;
  /** In `ordinaryIncome`, and not in `incomes.taxableInterest`. */
  ladderTaxableInterest: number;
  /** Gains from one-time income and from sold property. */
  oneTimeGains: number;
  /** Gains from rebalancing, and from sales that pay for annuities and TIPS ladders. */
  rebalanceRealizedGains: number;
  taxableYieldReinvested: number;
  propertySaleProceedsTotal: number;
  ladderValueTotal: number;
  readonly wagesByPerson: Map<string, number>;
  readonly annuityContractDistributions: AnnuityContractDistribution[];
  readonly exogenousStrategyDebits: { accountId: string; amountPlanDollars: number }[];
  readonly stateRetirementDistributions: RetirementDistributionFact[];
}

/** The members are in the order in which they are published. */
export interface IncomeTotals {
  wages: number;
  socialSecurity: number;
  pension: number;
  annuity: number;
  tipsLadder: number;
  recurring: number;
  oneTime: number;
  taxableInterest: number;
  ordinaryDividends: number;
  qualifiedDividends: number;
  /** Interest and dividends of taxable accounts, without tax-exempt interest. */
  taxableYield: number;
  taxExemptInterest: number;
  total: number;
}
