/*
 * Names the policy kinds, fixes their order and builds a new policy of either kind, with a fresh
 * id and money amounts of zero.
 */
import type { InsurancePolicy } from '#engine/model/plan.ts';
import { newId } from '../newId.ts';

export type InsuranceKind = InsurancePolicy['kind'];

/** The kinds of policies, in the order in which they are listed and offered. */
export const INSURANCE_KIND_ORDER = ['ltc', 'permanentLife'] as const satisfies InsuranceKind[];

export const INSURANCE_LABEL: Readonly<Record<InsuranceKind, string>> = {
  ltc: 'Long-term care',
  permanentLife: 'Permanent life',
};

/**
 * The person goes into a different property by kind: owner for 'ltc', insured for 'permanentLife'.
 */
export function makeInsurance(kind: InsuranceKind, personId: string): InsurancePolicy {
  const id = newId();
  if (kind === 'ltc') {
    return {
      kind,
      id,
      name: 'LTC policy',
      owner: personId,
      annualPremium: 0,
      premiumMode: 'lifetime',
      benefitMonthly: 0,
      benefitPeriodYears: 3,
      eliminationPeriodDays: 90,
    };
  }
  // Whatever is not 'ltc' ends up here, so a third kind would need a branch of its own above.
  return {
    kind,
    id,
    name: 'Whole life',
    insured: personId,
    beneficiary: 'estate',
    annualPremium: 0,
    premiumMode: 'lifetime',
    deathBenefit: 0,
    cashValue: 0,
    cashValueMode: 'flatRate',
    cashValueGrowthPct: 4,
  };
}
