import { packForYear } from '../../params/packForYear.ts';
import { federalTaxFigures } from '../federalIncomeTax.ts';
import { jointReturnFilingStatus } from '../filingStatus.ts';
import { taxableSocialSecurity } from '../taxableSocialSecurity.ts';
import type { FederalFacts, StateTaxInput, StateTaxOptions } from './stateTaxTypes.ts';

/** The year's federal figures, computed at most once and only when a rule asks. */
export function federalFactsFor(
  input: StateTaxInput,
  { householdFacts, federalOverride }: StateTaxOptions,
): () => FederalFacts {
  let facts: FederalFacts | undefined;
  return () => {
    facts ??= settledFacts();
    return facts;
  };

  function settledFacts(): FederalFacts {
    const { federalAgi, federalSeniorDeduction } = householdFacts ?? {};
    if (federalAgi !== undefined && federalSeniorDeduction !== undefined) {
      return { agi: federalAgi, seniorDeduction: federalSeniorDeduction };
    }
    if (federalOverride !== undefined) return federalOverride;
    const federal = federalTaxFigures(input);
    return {
      agi: federalAgi ?? federal.agi,
      seniorDeduction: federalSeniorDeduction ?? federal.seniorDeduction,
    };
  }
}

/**
 * The Social Security benefits that the federal return includes. `taxableSocialSecurityOverride`
 * replaces them, for example for a part of the year.
 */
export function stateTaxableSocialSecurity(
  input: StateTaxInput,
  { taxableSocialSecurityOverride }: StateTaxOptions,
): number {
  if (taxableSocialSecurityOverride !== undefined) return taxableSocialSecurityOverride;
  const benefits = Math.max(0, input.ssBenefits);
  if (benefits === 0) return 0;
  // Added up in the same order as in `federalTaxFigures`, so that both figures are exactly equal:
  // Utah compares them strictly.
  const otherIncome =
    Math.max(0, input.ordinaryIncome) +
    input.capitalGains +
    Math.max(0, input.qualifiedDividends ?? 0);
  return taxableSocialSecurity(
    packForYear(input.year).pack,
    jointReturnFilingStatus(input.filingStatus),
    otherIncome,
    benefits,
    input.taxExemptInterest,
    input.foreignExclusionAddback,
  );
}
