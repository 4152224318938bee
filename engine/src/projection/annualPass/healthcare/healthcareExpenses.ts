import { dobMonth } from '../../../model/household.ts';
import { irmaaTierThreshold } from '../../../params/irmaa.ts';
import { acaParametersForCoverageYear } from '../../../params/lookups.ts';
import type { PersonYear, RunFacts, YearFacts } from '../yearFacts.ts';
import {
  type EffectiveAcaYearContract,
  effectiveAcaYearContract,
  livingInCanonicalOrder,
} from './marketplaceContract.ts';
import { type InitialAcaSupportCode, initialAcaSupportCodes } from './marketplaceSupportCodes.ts';
import { medicareAnnualPremiumPerPerson, medicareTermsOf } from './medicarePremium.ts';
import { ssa44ActiveInYear } from './ssa44.ts';

/** A year's modified adjusted gross income, and where it is known from. */
export interface MagiReading {
  readonly magi: number;
  readonly source: 'projected' | 'historicalInput' | 'planFallback';
  readonly year: number;
}

export interface HealthcareYear
  extends Pick<
      RunFacts,
      | 'plan'
      | 'startYear'
      | 'personById'
      | 'canonicalPeople'
      | 'lifeAgeOf'
      | 'inflFactorFrom'
      | 'healthInflFactorFrom'
    >,
    Pick<YearFacts, 'year' | 'pack' | 'peopleStates' | 'stateOf' | 'filingStatusForYear'> {
  readonly resolveMagiFor: (year: number) => MagiReading;
  /** The interest that the plan's accounts pay this year. */
  readonly taxExemptInterest: number;
}

/** A year's health costs in its own dollars, before any premium tax credit. */
export interface HealthcareExpenses {
  readonly healthcare: number;
  readonly healthcareExcludingAcaEnrollment: number;
  /**
   * The costs of Medicare. Contains no marketplace premiums, even if no credit is modeled for them.
   */
  readonly healthcareExcludingMarketplacePremium: number;
  readonly healthInflFactor: number;
  readonly acaContractCount: number;
  /**
   * The facts about the year's marketplace coverage. Null if the plan applies no credit, or if it
   * has no contract for the year, or several.
   */
  readonly acaContract: EffectiveAcaYearContract | null;
  readonly acaEnrollmentPremiums: readonly number[];
  readonly acaSlcspBenchmarkPremiums: readonly number[];
  readonly acaGrossEnrollmentPremium: number;
  /** Whether the year has marketplace premiums for which the plan applies a credit. */
  readonly acaActive: boolean;
  readonly acaGeneralTaxCompatibilityEligible: boolean;
  readonly acaInitialSupportCodes: readonly InitialAcaSupportCode[];
  readonly medicare: MedicareCosts;
  readonly marketplaceMonthsByPerson: ReadonlyMap<string, number>;
}

export interface MedicareCosts {
  /** The income on which the surcharge is based. */
  readonly lookback: MagiReading;
  readonly premiums: number;
  /** `premiums` plus the other Medicare costs that the plan states. */
  readonly costs: number;
  readonly irmaaSurcharge: number;
  readonly irmaaTier: number;
  /** Null: nobody has Medicare, or the top tier is reached. */
  readonly nextTierThreshold: number | null;
  readonly partDSurchargeUnverified: boolean;
}

const NO_MONTHS: readonly number[] = Array.from({ length: 12 }, () => 0);

export function annualHealthcareExpenses(year: HealthcareYear): HealthcareExpenses {
  const { applyAcaCredit, pre65MonthlyPremiumPerPerson, acaYears } = year.plan.expenses.healthcare;
  const healthInflFactor = year.healthInflFactorFrom(year.startYear, year.year);
  const marketplaceMonthsByPerson = new Map(
    year.peopleStates.map((person) => [
      person.personId,
      marketplaceMonths(person, dobMonth(year.personById.get(person.personId)?.dob ?? '')),
    ]),
  );
  const medicare = medicareCosts(year, healthInflFactor, marketplaceMonthsByPerson);

  const premium = pre65MonthlyPremiumPerPerson * healthInflFactor;
  let directlyPaid = 0;
  const premiumsByMonth = [...NO_MONTHS];
  for (const { personId } of livingInCanonicalOrder(year)) {
    const months = marketplaceMonthsByPerson.get(personId) ?? 0;
    if (applyAcaCredit) {
      for (let month = 0; month < months; month += 1) {
        premiumsByMonth[month] = (premiumsByMonth[month] ?? 0) + premium;
      }
    } else directlyPaid += premium * months;
  }

  const contracts = (applyAcaCredit ? (acaYears ?? []) : [])
    .filter((contract) => contract.year === year.year)
    .map((contract) =>
      effectiveAcaYearContract(contract, { ...year, marketplaceMonthsByPerson, healthInflFactor }),
    );
  const acaContract = contracts.length === 1 ? (contracts[0] ?? null) : null;
  const { enrollment, benchmark } = marketplacePremiums(contracts, premiumsByMonth);
  const acaGrossEnrollmentPremium = sum(enrollment);
  const acaActive = acaGrossEnrollmentPremium > 0;

  const healthcareExcludingMarketplacePremium = medicare.costs;
  const healthcareExcludingAcaEnrollment = healthcareExcludingMarketplacePremium + directlyPaid;
  return {
    healthcare: healthcareExcludingAcaEnrollment + acaGrossEnrollmentPremium,
    healthcareExcludingAcaEnrollment,
    healthcareExcludingMarketplacePremium,
    healthInflFactor,
    acaContractCount: contracts.length,
    acaContract,
    acaEnrollmentPremiums: enrollment,
    acaSlcspBenchmarkPremiums: benchmark,
    acaGrossEnrollmentPremium,
    acaActive,
    acaGeneralTaxCompatibilityEligible: acaActive && acaContract !== null,
    acaInitialSupportCodes: acaActive
      ? initialAcaSupportCodes({
          ...year,
          contracts,
          marketplaceMonthsByPerson,
          acaParametersStandIn: acaParametersForCoverageYear(year.year).isStandIn,
          taxExemptInterestIsPlanDerived:
            planHasTaxExemptYieldAttestation(year.plan) && year.taxExemptInterest > 0,
        })
      : [],
    medicare,
    marketplaceMonthsByPerson,
  };
}

/**
 * The months of a year before a person's Medicare, which begins in the month of the 65th birthday.
 */
export function marketplaceMonths(
  { alive, ageAttained }: Pick<PersonYear, 'alive' | 'ageAttained'>,
  birthMonth: number,
): number {
  if (!alive || ageAttained > 65) return 0;
  return ageAttained < 65 ? 12 : birthMonth - 1;
}

function medicareCosts(
  year: HealthcareYear,
  healthInflFactor: number,
  marketplaceMonthsByPerson: ReadonlyMap<string, number>,
): MedicareCosts {
  const { pack } = year;
  const lookback = irmaaLookback(year);
  const { filingStatus, at, premiumScale } = medicareTermsOf(year);
  const extras = year.plan.expenses.healthcare.medicareExtrasMonthlyPerPerson * healthInflFactor;

  let months = 0;
  for (const { personId, alive } of year.peopleStates) {
    if (alive) months += 12 - (marketplaceMonthsByPerson.get(personId) ?? 0);
  }
  if (months === 0) return { ...NO_MEDICARE, lookback };
  // The monthly premium is the same for everybody in a household.
  const person = medicareAnnualPremiumPerPerson(
    pack,
    lookback.magi,
    filingStatus,
    at,
    premiumScale,
  );
  const years = months / 12;
  const premiums = (person.partBAnnual + person.partDSurchargeAnnual) * years;
  const hasNextTier = person.irmaaTier < pack.medicare.irmaaTiers.length;
  return {
    lookback,
    premiums,
    costs: premiums + extras * months,
    irmaaSurcharge: person.irmaaSurchargeAnnual * years,
    irmaaTier: person.irmaaTier,
    nextTierThreshold: hasNextTier
      ? irmaaTierThreshold(pack, person.irmaaTier, filingStatus, at)
      : null,
    partDSurchargeUnverified: person.partDSurchargeUnverified,
  };
}

const NO_MEDICARE = {
  premiums: 0,
  costs: 0,
  irmaaSurcharge: 0,
  irmaaTier: 0,
  nextTierThreshold: null,
  partDSurchargeUnverified: false,
};

/**
 * The income on which surcharges are based: that of two years before. In the years of
 * `ssa44ActiveInYear`, it is that of the last year if that was lower.
 */
function irmaaLookback(year: HealthcareYear): MagiReading {
  const twoYearsBefore = year.resolveMagiFor(year.year - 2);
  if (!ssa44ActiveInYear(year, year.year)) return twoYearsBefore;
  const lastYear = year.resolveMagiFor(year.year - 1);
  return lastYear.magi < twoYearsBefore.magi ? lastYear : twoYearsBefore;
}

export function planHasTaxExemptYieldAttestation({ accounts }: RunFacts['plan']): boolean {
  return accounts.some(
    (account) => account.type === 'taxable' && account.taxExemptInterestYieldPct !== undefined,
  );
}

/**
 * What the household pays for enrollment in each month, and what the credit is measured against.
 */
function marketplacePremiums(
  contracts: readonly EffectiveAcaYearContract[],
  premiumsByMonth: readonly number[],
): { readonly enrollment: readonly number[]; readonly benchmark: readonly number[] } {
  const [contract] = contracts;
  if (contract === undefined) return { enrollment: premiumsByMonth, benchmark: premiumsByMonth };
  const enrollments = contracts.map(({ coveredMembers }) =>
    NO_MONTHS.map((_, month) =>
      sum(coveredMembers.map((member) => member.enrollmentPremiumByMonth[month] ?? 0)),
    ),
  );
  if (contracts.length > 1) {
    const dearest = NO_MONTHS.map((_, month) =>
      Math.max(...enrollments.map((premiums) => premiums[month] ?? 0)),
    );
    return { enrollment: dearest, benchmark: NO_MONTHS };
  }
  return {
    enrollment: enrollments[0] ?? NO_MONTHS,
    benchmark: NO_MONTHS.map((_, month) =>
      sum(
        contract.coveredMembers.map((member) =>
          (member.enrollmentPremiumByMonth[month] ?? 0) > 0
            ? (member.slcspBenchmarkPremiumByMonth[month] ?? 0)
            : 0,
        ),
      ),
    ),
  };
}

function sum(amounts: readonly number[]): number {
  return amounts.reduce((total, amount) => total + amount, 0);
}
