import type {
  SourceKind,
  SourceRole,
  TransferKind,
  UseKind,
} from '#engine/projection/cashFlow/cashFlowLines.ts';

// The table shows lines in the order of these members. The chart sorts sources by role first.

export const SOURCE_KIND_LABEL: Readonly<Record<SourceKind, string>> = {
  wages: 'Wages',
  socialSecurity: 'Social Security',
  pension: 'Pension',
  annuityPayment: 'Annuity',
  tipsLadderCash: 'TIPS ladder cash',
  recurringIncome: 'Recurring income',
  oneTimeIncome: 'One-time income',
  taxableAccountYield: 'Taxable yield',
  taxExemptInterest: 'Tax-exempt interest',
  propertySaleProceeds: 'Property sale proceeds',
  requiredMinimumDistribution: 'Required minimum distribution',
  seppDistribution: 'SEPP distribution',
  inheritedAccountDistribution: 'Inherited-account distribution',
  retirementActionWithdrawal: 'Retirement-action withdrawal',
  unassignedCash: 'Unassigned cash',
  needBasedPortfolioWithdrawal: 'Need-based withdrawal',
  hecmCoordinatedDraw: 'HECM coordinated draw',
  hecmBackstopDraw: 'HECM backstop draw',
  legacyPropertySaleDeposit: 'Legacy property-sale deposit',
  lifeInsuranceDeathBenefit: 'Life insurance death benefit',
};

export const USE_KIND_LABEL: Readonly<Record<UseKind, string>> = {
  requiredLifestyle: 'Required lifestyle',
  targetLifestyle: 'Target lifestyle',
  idealLifestyle: 'Ideal lifestyle',
  excessLifestyle: 'Excess lifestyle',
  oneTimeGoal: 'One-time goal',
  debtService: 'Debt service',
  propertyCosts: 'Property costs',
  healthcare: 'Healthcare',
  insurancePremium: 'Insurance premium',
  longTermCare: 'Long-term care',
  settledTax: 'Settled tax',
  earlyWithdrawalPenalty: 'Early-withdrawal penalty',
  contribution: 'Contribution',
  surplusInvestment: 'Surplus investment',
};

export const TRANSFER_KIND_LABEL: Readonly<Record<TransferKind, string>> = {
  namedRothConversion: 'Named Roth conversion',
  aggregateRothConversion: 'Aggregate Roth conversion',
  // The label does not say "qualified", because only the tax character tells whether the
  // distribution is a qualified one.
  qualifiedCharitableDistribution: 'IRA-to-charity distribution',
  employeeContribution: 'Employee contribution',
  employerMatch: 'Employer match',
  annuityPurchase: 'Annuity purchase',
  tipsLadderPurchase: 'TIPS ladder purchase',
  pensionRollover: 'Pension rollover',
  reinvestedYield: 'Reinvested yield',
  surplusInvestment: 'Surplus investment',
};

export const SOURCE_KIND_ORDER: readonly string[] = Object.keys(SOURCE_KIND_LABEL);
export const USE_KIND_ORDER: readonly string[] = Object.keys(USE_KIND_LABEL);
export const TRANSFER_KIND_ORDER: readonly string[] = Object.keys(TRANSFER_KIND_LABEL);

/** The order of sources in the chart, by their role. */
export const SOURCE_ROLE_ORDER: readonly string[] = [
  'spendableSource',
  'portfolioFunding',
  'loanProceeds',
] satisfies SourceRole[];

/** The place of a kind in an order. Kinds that the order does not contain come last. */
export function positionIn(order: readonly string[], kind: string): number {
  const position = order.indexOf(kind);
  return position === -1 ? order.length : position;
}
