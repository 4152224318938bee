/*
 * Turns what the search for withdrawals found out about a year's premium tax credit into the
 * published record and its warnings. The support codes are completed first; together with the
 * quote they decide whether the year counts as priced, and that one decision selects the
 * readiness, codes, credit and warnings. Facts from the contract are published whether or not the
 * year is priced. Without a contract, the covered people are derived from the plan's flat monthly
 * premium instead. No state is kept between calls.
 */
import type { FplRegion } from '../../../params/lawPack.ts';
import { acaParametersForCoverageYear } from '../../../params/lookups.ts';
import type { RunFacts, YearFacts } from '../yearFacts.ts';
import type { AcaCliffState } from './acaCliffState.ts';
import type { HealthcareExpenses } from './healthcareExpenses.ts';
import type { EffectiveAcaYearContract } from './marketplaceContract.ts';
import {
  type AcaSupportCode,
  INFORMATIONAL_ACA_SUPPORT_CODES,
  isBlockingAcaSupportCode,
} from './marketplaceSupportCodes.ts';
import {
  type AcaHouseholdMagi,
  type AcaMagiComponents,
  type AcaQuote,
  acaFederalPovertyLine,
} from './premiumCredit.ts';

type TaxFamilyMember = EffectiveAcaYearContract['taxFamilyMembers'][number];

/** The outcome of a year's premium tax credit. */
export interface YearAcaResult {
  readonly readiness: 'actionable' | 'nonActionable';
  readonly supportCodes: readonly AcaSupportCode[];
  /**
   * Null unless the year is priced, whereas `magiComponents` is filled in either way.
   */
  readonly householdMagi: number | null;
  readonly magiComponents: AcaMagiComponents;
  readonly premiumBasis: EffectiveAcaYearContract['premiumBasis'] | null;
  readonly fplRegion: FplRegion | null;
  readonly federalPovertyLine: number | null;
  /**
   * Taken from the quote even if a blocking code leaves the year unpriced, so a value here does
   * not mean that there is a credit.
   */
  readonly fplPct: number | null;
  readonly taxFamilySize: number | null;
  /**
   * `includedMagi` is 0 for everyone but dependents, so these amounts need not add up to the
   * household's income.
   */
  readonly taxFamilyMembers: readonly (TaxFamilyMember & { readonly includedMagi: number })[];
  readonly coveredMembers: readonly CoveredMember[];
  readonly grossEnrollmentPremium: number;
  readonly applicableSlcspPremium: number | null;
  /**
   * Null if the year is not priced. That differs from 0, which is the credit of a priced year over
   * the cliff.
   */
  readonly modeledAllowablePtc: number | null;
  /** The year's marketplace premiums after the credit. */
  readonly economicNetPremium: number;
  readonly aptcModeled: false;
  readonly form8962ReconciliationSupported: false;
  readonly cliffState: AcaCliffState;
  /**
   * `converged` is false for an unpriced year even if the search itself settled, and
   * `grossPremiumFallback` is then true.
   */
  readonly convergence: {
    readonly converged: boolean;
    readonly iterations: number;
    readonly maxIterations: number;
    readonly residualDollars: number;
    readonly grossPremiumFallback: boolean;
  };
}

interface CoveredMember {
  readonly personId: string;
  /** 1 for January. */
  readonly coveredMonths: readonly number[];
  readonly grossEnrollmentPremium: number;
  readonly applicableSlcspPremium: number;
}

/** What the search for the year's withdrawals found out about the premium tax credit. */
export interface FundedAcaYear {
  readonly acaSupportCodes: readonly AcaSupportCode[];
  readonly acaQuote: AcaQuote | null;
  readonly acaMagi: AcaHouseholdMagi | null;
  /**
   * By how much the withdrawals and the shortfall together differ from what the accounts had to
   * pay. Close to 0 if the search for withdrawals converged.
   */
  readonly residualDollars: number;
  readonly converged: boolean;
  readonly conflictingCliffBasins: boolean;
  readonly evaluationCount: number;
  readonly maxEvaluationCount: number;
}

export interface AcaPublicationYear extends Pick<YearFacts, 'year' | 'peopleStates'> {
  readonly plan: RunFacts['plan'];
  readonly healthcare: HealthcareExpenses;
  readonly funded: FundedAcaYear;
  /** The year's health costs after the premium tax credit, if there is one. */
  readonly fundedHealthcare: number;
  readonly incomeTaxParametersProjected: boolean;
  /** Published if the funding has no `acaMagi`. */
  readonly fallbackMagiComponents: AcaMagiComponents;
}

/**
 * In percentage points of the poverty line. An income is at the cliff if it lies at most this far
 * below the limit or exactly on it; one above the limit is over the cliff, however small the
 * excess.
 */
const AT_CLIFF = 1e-9;

export const ACA_CLIFF_WARNING =
  'Some pre-65 years exceed 400% of the federal poverty line: no ACA credit (the cliff).';
export const ACA_GROSS_PREMIUM_WARNING =
  'Some Marketplace years use gross enrollment premium because required ACA reconciliation facts are missing or unsupported.';

/** The record of a year's premium tax credit, with warnings for the plan's owner. */
export function annualAcaResultPublication(year: AcaPublicationYear): {
  readonly yearAcaResult: YearAcaResult;
  readonly warnings: readonly string[];
} {
  const { healthcare, funded } = year;
  const { acaContract: contract } = healthcare;
  const codes = supportCodes(funded);
  // Both conditions are needed, because a quote can be present while a blocking code rules out its
  // use. `quote` is null whenever the year is not priced, so the lines after it need not look at
  // the codes again.
  const isPriced = funded.acaQuote !== null && !codes.some(isBlockingAcaSupportCode);
  const quote = isPriced ? funded.acaQuote : null;
  const warnings: string[] = [];
  // At most one of the two warnings is given, since an unpriced year has no `quote` that could be
  // over the cliff.
  if (quote?.overCliff) warnings.push(ACA_CLIFF_WARNING);
  if (!isPriced) warnings.push(ACA_GROSS_PREMIUM_WARNING);

  const informational = codes.filter((code) => INFORMATIONAL_ACA_SUPPORT_CODES.has(code));
  // Kept apart from `codes`, because `isBlockingAcaSupportCode` would treat this code as blocking.
  // An unpriced year does not report it.
  const projected: AcaSupportCode[] = year.incomeTaxParametersProjected
    ? ['income-tax-parameters-projected']
    : [];
  const parameters = acaParametersForCoverageYear(year.year);
  // Empty if the funding has no `acaMagi`, in which case each dependent is published with 0.
  const includedMagi = new Map(
    funded.acaMagi?.dependents.map((dependent) => [dependent.personId, dependent.includedMagi]),
  );
  // The net premium is what the funded health costs leave after everything but enrollment is taken
  // off: 20,000 less 8,000 gives 12,000. `iterations` is capped, so 13 evaluations with a maximum
  // of 12 are published as 12.
  const yearAcaResult: YearAcaResult = {
    readiness: isPriced ? 'actionable' : 'nonActionable',
    supportCodes: isPriced ? ['actionable', ...informational, ...projected] : codes,
    householdMagi: isPriced ? (funded.acaMagi?.magi ?? null) : null,
    magiComponents: funded.acaMagi?.components ?? year.fallbackMagiComponents,
    premiumBasis: contract?.premiumBasis ?? null,
    fplRegion: contract?.fplRegion ?? null,
    federalPovertyLine:
      contract && !parameters.isStandIn
        ? acaFederalPovertyLine(
            parameters.params,
            contract.taxFamilyMembers.length,
            contract.fplRegion,
          )
        : null,
    fplPct: funded.acaQuote?.fplPct ?? null,
    taxFamilySize: contract?.taxFamilyMembers.length ?? null,
    taxFamilyMembers: (contract?.taxFamilyMembers ?? []).map((member) => ({
      ...member,
      includedMagi:
        member.relationship === 'dependent' ? (includedMagi.get(member.personId) ?? 0) : 0,
    })),
    coveredMembers: contract ? contract.coveredMembers.map(coveredMember) : uncontracted(year),
    grossEnrollmentPremium: healthcare.acaGrossEnrollmentPremium,
    applicableSlcspPremium: contract
      ? healthcare.acaSlcspBenchmarkPremiums.reduce((sum, premium) => sum + premium, 0)
      : null,
    modeledAllowablePtc: quote?.credit ?? null,
    economicNetPremium: year.fundedHealthcare - healthcare.healthcareExcludingAcaEnrollment,
    aptcModeled: false,
    form8962ReconciliationSupported: false,
    cliffState: cliffState(codes, quote, parameters.params.aca.maxFplPctForCredit),
    convergence: {
      converged: isPriced && funded.converged,
      iterations: Math.min(funded.evaluationCount, funded.maxEvaluationCount),
      maxIterations: funded.maxEvaluationCount,
      residualDollars: funded.residualDollars,
      grossPremiumFallback: !isPriced,
    },
  };
  return { yearAcaResult, warnings };
}

/**
 * Adds the two ways in which the search can fail. Both codes are blocking, so either one leaves
 * the year unpriced. The set keeps a code that was already found from appearing twice.
 */
function supportCodes(funded: FundedAcaYear): AcaSupportCode[] {
  const codes = new Set(funded.acaSupportCodes);
  if (!funded.converged) codes.add('fixed-point-nonconvergent');
  if (funded.conflictingCliffBasins) codes.add('conflicting-cliff-fixed-points');
  return [...codes];
}

function cliffState(
  codes: readonly AcaSupportCode[],
  quote: AcaQuote | null,
  maxFplPctForCredit: number,
): AcaCliffState {
  // Has to precede the check for null: this code is blocking, so the quote is null as well and the
  // state would otherwise be `unsupported`.
  if (codes.includes('below-100-fpl-exception-unsupported')) return 'below-eligibility-floor';
  if (quote === null) return 'unsupported';
  if (quote.overCliff) return 'above-cliff';
  return Math.abs(quote.fplPct - maxFplPctForCredit) <= AT_CLIFF ? 'at-cliff' : 'below-cliff';
}

function coveredMember(member: EffectiveAcaYearContract['coveredMembers'][number]): CoveredMember {
  const coveredMonths: number[] = [];
  let grossEnrollmentPremium = 0;
  let applicableSlcspPremium = 0;
  for (const [month, premium] of member.enrollmentPremiumByMonth.entries()) {
    // A month without a premium is not covered, and its benchmark is left out too. Premiums of 900
    // in February and March alone give the months 2 and 3 and a gross premium of 1,800.
    if (premium <= 0) continue;
    coveredMonths.push(month + 1);
    grossEnrollmentPremium += premium;
    applicableSlcspPremium += member.slcspBenchmarkPremiumByMonth[month] ?? 0;
  }
  return {
    personId: member.personId,
    coveredMonths,
    grossEnrollmentPremium,
    applicableSlcspPremium,
  };
}

/**
 * The people who are covered if the plan has a premium but no contract. Empty if there are several
 * contracts, which leave open who is covered.
 */
function uncontracted({ plan, peopleStates, healthcare }: AcaPublicationYear): CoveredMember[] {
  if (healthcare.acaContractCount > 1) return [];
  const premium =
    plan.expenses.healthcare.pre65MonthlyPremiumPerPerson * healthcare.healthInflFactor;
  return peopleStates.flatMap(({ personId }) => {
    // Only a number of months is known, so they are laid out from January on: 5 becomes the months
    // 1 to 5. With a monthly 600 and a factor of 1.5, the person's premium is 900 * 5 = 4,500, and
    // the benchmark is given the same amount.
    const months = healthcare.marketplaceMonthsByPerson.get(personId) ?? 0;
    if (months === 0) return [];
    return {
      personId,
      coveredMonths: Array.from({ length: months }, (_, month) => month + 1),
      grossEnrollmentPremium: premium * months,
      applicableSlcspPremium: premium * months,
    };
  });
}
