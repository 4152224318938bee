/*
 * Passes federal results on to state tax rules by writing them into an input's household facts.
 * The tax is computed first and five of its figures are then copied in; a caller that already has
 * the figures can do the second step alone.
 */
import {
  computeFederalTax,
  type FederalTaxFigures,
  type FederalTaxResult,
} from './federalIncomeTax.ts';
import type { TaxInput } from './taxInput.ts';

/**
 * Computes an input's federal tax. `enriched` is the input with these figures in its household
 * facts.
 */
export function deriveFederalEnrichment<Input extends TaxInput>(
  input: Input,
): { readonly federal: FederalTaxResult; readonly enriched: Input } {
  const federal = computeFederalTax(input);
  return { federal, enriched: withFederalFigures(input, federal) };
}

export function withFederalFigures<Input extends TaxInput>(
  input: Input,
  federal: FederalTaxFigures,
): Input {
  const figures = {
    federalAgi: federal.agi,
    federalDeductionUsed: federal.deduction,
    federalTaxableIncome: federal.taxableIncome,
    federalSeniorDeduction: federal.seniorDeduction,
    federallyIncludedSocialSecurity: federal.taxableSocialSecurity,
  };
  // Facts returned by `householdFactsOf` replace the stored ones entirely. Otherwise the figures
  // are spread last, so they override stored facts of the same name.
  const stateHouseholdFacts = input.householdFactsOf?.(figures) ?? {
    ...input.stateHouseholdFacts,
    ...figures,
  };
  return { ...input, stateHouseholdFacts };
}
