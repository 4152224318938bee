import { sumOf } from '../foundation/sumOf.ts';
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
  /**
   * The status in the year's tax input. The plan's own status still says joint after the first
   * death.
   */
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

export interface StateHouseholdYear {
  readonly householdFacts: StateHouseholdFacts;
  readonly recipientSocialSecurity: readonly RecipientBenefits[];
  readonly warnings: readonly string[];
}

/**
 * Joins what the plan stores about a year's state returns with what the projection and the federal
 * return of that year say.
 */
export function buildAnnualStateHouseholdFacts(input: ProjectedHouseholdYear): StateHouseholdYear {
  return stateHouseholdFactsOfYear(input)(input.federal);
}

/**
 * Like `buildAnnualStateHouseholdFacts`, but for many federal returns of one year: the search for
 * withdrawals tries one after another.
 */
export function stateHouseholdFactsOfYear(
  input: Omit<ProjectedHouseholdYear, 'federal'>,
): (federal: FederalFiguresOfYear) => StateHouseholdYear {
  const { plan, taxYear, railroadBenefits, wagesByPerson } = input;
  const { people } = plan.household;
  const claimantPersonIds = input.claimantPersonIds ?? people.map(({ id }) => id);
  const stored = storedStateFacts(plan).householdFacts.get(taxYear);
  const ofYear: StateHouseholdFacts = {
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
    // 0 unless the plan stores an amount. The only other such addition in a plan is municipal
    // interest, which `interestExcludedFromFederalAgi` contains.
    utahSection59_10_114Additions: stored?.utahSection59_10_114Additions ?? 0,
    ...(railroadBenefits !== undefined && railroadFacts(railroadBenefits)),
    // Placeholders that each return overwrites: adding members to a record this wide is slow.
    federalAgi: 0,
    federalTaxableIncome: 0,
    federalDeductionUsed: 0,
    householdGrossSocialSecurity: 0,
    federallyIncludedSocialSecurity: 0,
    interestExcludedFromFederalAgi: 0,
    recipientSocialSecurity: [],
  };
  // Leaves out the benefits of people who have died, which continue as streams that pay nothing.
  // Otherwise states would ask for these people's ages.
  const socialSecurityStreams = input.socialSecurityStreams.filter(
    ({ personId, annualAmount }) => annualAmount > 0 || claimantPersonIds.includes(personId),
  );
  const recipientsOf = (taxableSocialSecurity: number) =>
    recipientSocialSecurity(plan, {
      taxYear,
      socialSecurityStreams,
      railroadBenefits,
      taxableSocialSecurity,
      storedAllocation: stored?.recipientSocialSecurity,
    });
  let lastTaxable = Number.NaN;
  let last: ReturnType<typeof recipientsOf> | undefined;

  return (federal) => {
    // Reuses the last recipients while the taxable part of the benefits stays the same, for example
    // at its maximum.
    if (last === undefined || federal.taxableSocialSecurity !== lastTaxable) {
      lastTaxable = federal.taxableSocialSecurity;
      last = recipientsOf(lastTaxable);
    }
    const { recipients, warnings } = last;
    return {
      householdFacts: {
        ...ofYear,
        federalAgi: federal.agi,
        federalTaxableIncome: federal.taxableIncome,
        federalDeductionUsed: federal.deductionUsed,
        ...(federal.seniorDeduction !== undefined && {
          federalSeniorDeduction: federal.seniorDeduction,
        }),
        householdGrossSocialSecurity: sumOf(recipients.map((person) => person.grossSocialSecurity)),
        federallyIncludedSocialSecurity: federal.taxableSocialSecurity,
        interestExcludedFromFederalAgi: federal.taxExemptInterest,
        recipientSocialSecurity: recipients,
        ...(railroadBenefits !== undefined && {
          socialSecurityIncludedInUtahTaxableIncome: federal.taxableSocialSecurity,
        }),
      },
      recipientSocialSecurity: recipients,
      warnings: [
        ...warnings,
        ...claimantPersonIds
          .filter((claimant) => !people.some(({ id }) => id === claimant))
          .map((claimant) => `Unknown state-return claimant ${claimant}.`),
      ],
    };
  };
}

/**
 * Every railroad benefit is priced as a pension. So none of it is in the Social Security that the
 * federal return includes, and Utah has no overlap of the two to take off.
 */
function railroadFacts(benefits: readonly RailroadBenefit[]): Partial<StateHouseholdFacts> {
  const paid = sumOf(benefits.map(({ grossAmount }) => grossAmount));
  const included = includedTotal(benefits);
  const includedTier1 = includedTotal(benefits.filter(({ kind }) => kind === 'tier1'));
  return {
    socialSecurityIncludedInUtahTaxableIncome: 0,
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
