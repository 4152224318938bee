import type { ScenarioPlanComparison } from '../compareScenarioPlans.ts';

/** Which way a figure is better; "contextual" where neither is. */
export type BetterDirection = 'lower' | 'higher' | 'contextual';

interface MetricGroup {
  /** The section of a comparison that has the figures. */
  readonly source: keyof ScenarioPlanComparison;
  readonly metrics: Readonly<Record<string, BetterDirection>>;
}

/**
 * The figures by which two plans are compared, in the order in which a document is checked against
 * its comparison. Stored documents contain the names and directions, so none may change.
 */
export const METRIC_GROUPS = {
  lifetimeTax: {
    source: 'headline',
    metrics: {
      lifetimeTaxesAndPenalties: 'lower',
      lifetimeTax: 'lower',
      lifetimePenalties: 'lower',
      depletionYear: 'higher',
      projectionEndYear: 'contextual',
    },
  },
  afterTaxSpending: {
    source: 'spending',
    metrics: {
      funded: 'higher',
      intended: 'contextual',
      totalShortfall: 'lower',
      requiredShortfall: 'lower',
      targetShortfall: 'lower',
    },
  },
  'afterTaxSpending.capacity': {
    source: 'spendingCapacity',
    metrics: { maxBaseAnnual: 'higher', spendingSlack: 'higher' },
  },
  medicareIrmaa: {
    source: 'irmaa',
    metrics: {
      surcharge: 'lower',
      totalMedicarePremiums: 'lower',
      surchargeTierYears: 'lower',
      maxTier: 'lower',
    },
  },
  acaPremiumTaxCredit: {
    source: 'aca',
    metrics: {
      grossEnrollmentPremium: 'contextual',
      modeledAllowablePtc: 'higher',
      economicNetPremium: 'lower',
      actionableYears: 'contextual',
      nonActionableYears: 'contextual',
    },
  },
  successAdjustments: {
    source: 'risk',
    metrics: {
      successRate: 'higher',
      requiredFloorSuccessRate: 'higher',
      targetLifestyleSuccessRate: 'higher',
      probabilityOfAdjustment: 'lower',
      medianMaxCutDepth: 'lower',
      p90MaxCutDepth: 'lower',
      expectedShortfallDollars: 'lower',
    },
  },
  'estate.percentiles': {
    source: 'risk',
    metrics: { estateP10: 'higher', estateP50: 'higher', estateP90: 'higher' },
  },
  estate: {
    source: 'estate',
    metrics: {
      afterTaxEstate: 'higher',
      grossNetWorth: 'higher',
      heirTax: 'lower',
      charity: 'contextual',
    },
  },
} as const satisfies Readonly<Record<string, MetricGroup>>;

export const SURVIVOR_METRICS = {
  tax: 'lower',
  spendingFunded: 'higher',
  spendingShortfall: 'lower',
  requiredShortfall: 'lower',
  irmaaSurcharge: 'lower',
  magi: 'contextual',
} as const satisfies Readonly<Record<string, BetterDirection>>;

export type MetricGroupName = keyof typeof METRIC_GROUPS;
