import type { Plan } from '../model/planSchema.ts';
import type { FilingStatus } from './filingStatus.ts';
import type { RailroadBenefit } from './railroadBenefits.ts';
import {
  type RecipientBenefits,
  recipientSocialSecurity,
  type SocialSecurityStream,
} from './recipientSocialSecurity.ts';
import { householdFactsForYear, type StateHouseholdFacts } from './stateHouseholdFacts.ts';
import { type PlanWithStateFacts, storedStateFacts } from './storedStateFacts.ts';

export interface ProjectedHouseholdYear {
  readonly plan: PlanWithStateFacts & Readonly<Pick<Plan, 'incomes'>>;
  readonly taxYear: number;
  /** Of the year's tax input. The plan's own status still says joint after the first death. */
  readonly filingStatus: FilingStatus;
  readonly federal: FederalFiguresOfYear;
  readonly socialSecurityStreams: readonly SocialSecurityStream[];
  /** Undefined: unknown. */
  readonly railroadBenefits?: readonly RailroadBenefit[] | undefined;
  /** Who files the year's state return. Absent: everybody in the household. */
  readonly claimantPersonIds?: readonly string[];
  readonly wagesByPerson?: ReadonlyMap<string, number>;
}

export interface FederalFiguresOfYear {
  readonly agi: number;
  readonly deductionUsed: number;
  readonly seniorDeduction?: number;
  readonly taxableIncome: number;
  readonly taxableSocialSecurity: number;
  readonly taxExemptInterest: number;
}

/**
 * Joins what the plan stores about a year's state returns with what the projection and the federal
 * return of that year say.
 */
export function buildAnnualStateHouseholdFacts(input: ProjectedHouseholdYear): {
  readonly householdFacts: StateHouseholdFacts;
  readonly recipientSocialSecurity: readonly RecipientBenefits[];
  readonly warnings: readonly string[];
} {
  const { plan, taxYear, federal, railroadBenefits, wagesByPerson } = input;
  const { people } = plan.household;
  const claimantPersonIds = input.claimantPersonIds ?? people.map(({ id }) => id);
  const stored = storedStateFacts(plan).householdFacts.get(taxYear);
  const { recipients, warnings } = recipientSocialSecurity(plan, {
    taxYear,
    // The streams of the dead go on and pay nothing. No state should ask for those people's ages.
    socialSecurityStreams: input.socialSecurityStreams.filter(
      ({ personId, annualAmount }) => annualAmount > 0 || claimantPersonIds.includes(personId),
    ),
    railroadBenefits,
    taxableSocialSecurity: federal.taxableSocialSecurity,
    storedAllocation: stored?.recipientSocialSecurity,
  });
  const householdFacts: StateHouseholdFacts = {
    ...householdFactsForYear(plan, taxYear, {
      claimantPersonIds,
      ...(wagesByPerson !== undefined && {
        ownerStateTaxFacts: claimantPersonIds.map((ownerPersonId) => ({
          ownerPersonId,
          wages: wagesByPerson.get(ownerPersonId) ?? 0,
        })),
      }),
    }),
    stateFilingStatus: stored?.stateFilingStatus ?? input.filingStatus,
    federalAgi: federal.agi,
    federalTaxableIncome: federal.taxableIncome,
    federalDeductionUsed: federal.deductionUsed,
    ...(federal.seniorDeduction !== undefined && {
      federalSeniorDeduction: federal.seniorDeduction,
    }),
    householdGrossSocialSecurity: sumOf(recipients.map((person) => person.grossSocialSecurity)),
    federallyIncludedSocialSecurity: federal.taxableSocialSecurity,
    interestExcludedFromFederalAgi: federal.taxExemptInterest,
    // The one addition that a plan can hold, municipal interest, is in the line above.
    utahSection59_10_114Additions: stored?.utahSection59_10_114Additions ?? 0,
    recipientSocialSecurity: recipients,
    ...(railroadBenefits !== undefined && railroadFacts(railroadBenefits, federal)),
  };
  return {
    householdFacts,
    recipientSocialSecurity: recipients,
    warnings: [
      ...warnings,
      ...claimantPersonIds
        .filter((claimant) => !people.some(({ id }) => id === claimant))
        .map((claimant) => `Unknown state-return claimant ${claimant}.`),
    ],
  };
}

/**
 * Every railroad benefit is priced as a pension. So none of it is in the Social Security that the
 * federal return includes, and Utah has no overlap of the two to take off.
 */
function railroadFacts(
  benefits: readonly RailroadBenefit[],
  { taxableSocialSecurity }: FederalFiguresOfYear,
): Partial<StateHouseholdFacts> {
  const paid = sumOf(benefits.map(({ grossAmount }) => grossAmount));
  const included = includedTotal(benefits);
  const includedTier1 = includedTotal(benefits.filter(({ kind }) => kind === 'tier1'));
  return {
    socialSecurityIncludedInUtahTaxableIncome: taxableSocialSecurity,
    railroadRetirementSocialSecurityOverlapIncludedInUtahTaxableIncome: 0,
    householdGrossRailroadBenefits: paid,
    railroadRetirementActBenefitsPaid: paid,
    ...(included !== null &&
      includedTier1 !== null && {
        railroadRetirementActBenefitsIncludedInFederalAgi: included,
        federallyIncludedRailroadTier1: includedTier1,
      }),
  };
}

/** Null when one of the amounts is unknown. */
function includedTotal(benefits: readonly RailroadBenefit[]): number | null {
  const amounts = benefits.map(({ federallyIncludedAmount }) => federallyIncludedAmount);
  return amounts.every((amount) => amount !== undefined) ? sumOf(amounts) : null;
}

function sumOf(amounts: readonly number[]): number {
  return amounts.reduce((total, amount) => total + amount, 0);
}
