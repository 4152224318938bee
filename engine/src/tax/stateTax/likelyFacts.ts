import type { StateHouseholdFacts } from '../stateHouseholdFacts.ts';
import { federalFactsFor, stateTaxableSocialSecurity } from './federalFacts.ts';
import type { StateTaxInput, StateTaxOptions, StateTaxWarning } from './stateTaxTypes.ts';

/**
 * Takes a step of a state's return by the stated facts. Where one is missing that the return itself
 * tells, the amount is that of the likely facts: a relief withheld from nearly everybody would make
 * nearly everybody's tax too high. The warnings stay, since nobody has confirmed those facts.
 */
export function withLikelyFacts<Step extends { readonly warnings: readonly StateTaxWarning[] }>(
  options: StateTaxOptions,
  likelyFacts: () => StateHouseholdFacts,
  step: (options: StateTaxOptions) => Step,
): Step {
  const stated = step(options);
  if (stated.warnings.length === 0) return stated;
  return { ...step({ ...options, householdFacts: likelyFacts() }), warnings: stated.warnings };
}

/** The stated facts, and what the year's income says of the others. */
export function likelyFactsOf(input: StateTaxInput, options: StateTaxOptions): StateHouseholdFacts {
  const { agi } = federalFactsFor(input, options)();
  const taxableSocialSecurity = stateTaxableSocialSecurity(input, options);
  return {
    stateFilingStatus: input.filingStatus,
    federalAgi: agi,
    federallyIncludedSocialSecurity: taxableSocialSecurity,
    householdGrossSocialSecurity: input.ssBenefits,
    // ORS 316.157 leaves Social Security out of household income.
    oregonHouseholdIncome: agi - taxableSocialSecurity,
    // No input tells how long an asset was held: a retired household's gains are long-term ones.
    montanaNetTaxableLtcg: Math.max(0, input.capitalGains),
    vermontUsObligationAdjustment: input.usGovernmentInterest ?? 0,
    ...options.householdFacts,
  };
}
