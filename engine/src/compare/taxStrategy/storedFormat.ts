import type { ObjectivePolicyId } from '../../decisions/objectivePolicies.ts';
import type { BetterDirection } from './tradeoffMetrics.ts';

// Tax documents are stored with their hashes and must read the same in ten years. The values in
// this file determine their texts, so none of them may change.

export const TAX_STRATEGY_EVALUATION_KIND = 'corvanta.tax-strategy-evaluation';
export const CURRENT_TAX_STRATEGY_EVALUATION_VERSION = 1;

export const TAX_OPPORTUNITY_VIEW_KIND = 'corvanta.tax-opportunity-view';
export const CURRENT_TAX_OPPORTUNITY_VIEW_VERSION = 1;

export const TAX_STRATEGY_TRADEOFFS_KIND = 'corvanta.tax-strategy-tradeoffs';
export const CURRENT_TAX_STRATEGY_TRADEOFFS_VERSION = 1;

export const TAX_STRATEGY_OBJECTIVE_POLICY_IDS = [
  'max-after-tax-estate',
  'max-spending-durability',
  'min-lifetime-tax-estate-floor',
  'protect-survivor-liquidity',
  'bridge-durability',
  'max-sustainable-spending',
  'max-downside-resilience',
] as const satisfies readonly ObjectivePolicyId[];

export function isTaxObjectivePolicyId(
  value: unknown,
): value is (typeof TAX_STRATEGY_OBJECTIVE_POLICY_IDS)[number] {
  return TAX_STRATEGY_OBJECTIVE_POLICY_IDS.some((id) => id === value);
}

/**
 * For each edition of the law data, the years whose income-tax law it contains. New law data adds a
 * line and changes none, because a stored document is checked against the years that it was made
 * with.
 */
export const PUBLISHED_INCOME_TAX_YEARS = {
  'June 2026': [2026],
} as const;

export type LawDataName = keyof typeof PUBLISHED_INCOME_TAX_YEARS;

export const lawDataNames = Object.keys(PUBLISHED_INCOME_TAX_YEARS) as LawDataName[];

/**
 * Added to a year's ordinary income to find out how much of each further dollar goes to federal
 * tax.
 */
export const EFFECTIVE_MARGINAL_RATE_PROBE_DOLLARS = 100;

/** Whether a change is for the worse. Null where that cannot be said. */
export function isAdverse(delta: number | null, better: BetterDirection): boolean | null {
  if (delta === null || better === 'contextual') return null;
  return better === 'lower' ? delta > 0 : delta < 0;
}
