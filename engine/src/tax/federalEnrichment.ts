import {
  computeFederalTax,
  type FederalTaxFigures,
  type FederalTaxResult,
} from './federalIncomeTax.ts';
import type { TaxInput } from './taxInput.ts';

/** The federal tax of an input, and the input with that return's figures in its household facts. */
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
  const stateHouseholdFacts = input.householdFactsOf?.(figures) ?? {
    ...input.stateHouseholdFacts,
    ...figures,
  };
  return { ...input, stateHouseholdFacts };
}
