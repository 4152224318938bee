/*
 * Provides 2026 inputs with all amounts at zero, for a couple and a single filer, and a
 * distribution for state tax tests. A case spreads or overrides them, so it shows just the figures
 * it depends on.
 */
import type { RetirementDistributionFact } from '../../retirementDistributionFacts.ts';
import type { StateTaxInput } from '../stateTaxTypes.ts';

export const coupleIn2026: StateTaxInput = {
  year: 2026,
  filingStatus: 'marriedFilingJointly',
  ordinaryIncome: 0,
  capitalGains: 0,
  ssBenefits: 0,
  peopleAged65Plus: 0,
};

export const singleIn2026: StateTaxInput = { ...coupleIn2026, filingStatus: 'single' };

/** An IRA distribution to a person aged 70. */
export function distribution(
  facts: Partial<RetirementDistributionFact> = {},
): RetirementDistributionFact {
  // The included amount stays 0 unless `facts` gives one; `facts` comes last so that it wins over
  // the defaults.
  return {
    ownerPersonId: 'ann',
    sourceKind: 'ira',
    federallyIncludedAmount: 0,
    recipientAgeYears: 70,
    recipientAgeKnown: true,
    cause: 'ordinary',
    earlyDistributionDisqualifier: 'false',
    ...facts,
  };
}
