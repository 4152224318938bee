import { acaParametersForCoverageYear } from '../../params/lookups.ts';
import type { FederalTaxFigures } from '../../tax/federalIncomeTax.ts';
import {
  type HealthcareExpenses,
  planHasTaxExemptYieldAttestation,
} from '../annualPass/healthcare/healthcareExpenses.ts';
import {
  type AcaSupportCode,
  isBlockingAcaSupportCode,
} from '../annualPass/healthcare/marketplaceSupportCodes.ts';
import {
  type AcaHouseholdMagi,
  type AcaQuote,
  acaEconomicPremiumByMonth,
  buildAcaHouseholdMagi,
} from '../annualPass/healthcare/premiumCredit.ts';
import type { YearOfRun } from '../annualPass/yearFacts.ts';

/** The year's healthcare costs with one set of withdrawals. */
export interface PricedHealthcare {
  readonly healthcare: number;
  readonly acaQuote: AcaQuote | null;
  readonly acaMagi: AcaHouseholdMagi | null;
  readonly acaSupportCodes: readonly AcaSupportCode[];
}

export interface PremiumYear {
  readonly facts: Pick<YearOfRun, 'plan' | 'year'>;
  readonly healthcareExpenses: HealthcareExpenses;
  /** Tax-exempt interest that the plan's accounts pay. */
  readonly generatedTaxExemptInterest: number;
  readonly grossSocialSecurity: number;
}

/**
 * Prices the premium tax credit that an income allows. If it cannot be priced, the whole premium
 * counts.
 */
export function priceHealthcare(
  { facts, healthcareExpenses, generatedTaxExemptInterest, grossSocialSecurity }: PremiumYear,
  federal: Pick<FederalTaxFigures, 'agiBeforeFloor' | 'taxableSocialSecurity'>,
  forceGrossAca: boolean,
): PricedHealthcare {
  const { healthcare, acaContract: contract, acaInitialSupportCodes } = healthcareExpenses;
  const gross = {
    healthcare,
    acaQuote: null,
    acaMagi: null,
    acaSupportCodes: acaInitialSupportCodes,
  };
  if (!healthcareExpenses.acaActive || contract === null) return gross;

  const codes = new Set<AcaSupportCode>(acaInitialSupportCodes);
  let { taxExemptInterest } = contract;
  if (taxExemptInterest.state === 'known') {
    const amount = Math.max(taxExemptInterest.amount, generatedTaxExemptInterest);
    taxExemptInterest = { state: 'known', amount };
  } else if (planHasTaxExemptYieldAttestation(facts.plan) && generatedTaxExemptInterest > 0) {
    codes.add(
      taxExemptInterest.state === 'unknown'
        ? 'tax-exempt-interest-plan-derived'
        : 'tax-exempt-interest-contract-contradicted',
    );
    taxExemptInterest = { state: 'known', amount: generatedTaxExemptInterest };
  }
  const acaMagi = buildAcaHouseholdMagi({
    federalAgi: federal.agiBeforeFloor,
    grossSocialSecurity,
    taxableSocialSecurity: federal.taxableSocialSecurity,
    taxExemptInterest,
    foreignExclusionAddback: contract.foreignExclusionAddback,
    dependents: contract.taxFamilyMembers.filter((member) => member.relationship === 'dependent'),
  });
  for (const blocker of acaMagi.blockers) codes.add(blocker);
  const unpriced = { ...gross, acaMagi, acaSupportCodes: [...codes] };
  if (
    acaMagi.magi === null ||
    forceGrossAca ||
    unpriced.acaSupportCodes.some(isBlockingAcaSupportCode)
  ) {
    return unpriced;
  }
  const acaQuote = acaEconomicPremiumByMonth(
    acaParametersForCoverageYear(facts.year).params,
    contract.taxFamilyMembers.length,
    acaMagi.magi,
    healthcareExpenses.acaEnrollmentPremiums,
    healthcareExpenses.acaSlcspBenchmarkPremiums,
    contract.fplRegion,
  );
  if (acaQuote.belowEligibilityFloor) {
    codes.add('below-100-fpl-exception-unsupported');
    return { ...unpriced, acaQuote, acaSupportCodes: [...codes] };
  }
  return {
    ...unpriced,
    acaQuote,
    healthcare: healthcareExpenses.healthcareExcludingAcaEnrollment + acaQuote.netAnnualPremium,
  };
}
