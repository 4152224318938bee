import { isoYear } from '../../../../params/civilDates.ts';
import { ageAtYearStart } from '../../../ageOnDate.ts';
import { federalTaxFigures } from '../../../federalIncomeTax.ts';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import type { StateHouseholdFacts } from '../../../stateHouseholdFacts.ts';
import { derivedAge65EligibleCount } from '../../age65EligibleCount.ts';
import { militaryTotal, rowsByOwner, totalIncluded } from '../../distributionRows.ts';
import { inYear } from '../../records/byYear.ts';
import {
  emptyLeafAdjustment,
  mergeLeafAdjustments,
  refusal,
  subtraction,
} from '../../stateAdjustment.ts';
import type { StateLaw } from '../../stateLaw.ts';
import type {
  FederalOverride,
  StateAdjustment,
  StateRetirementYear,
  StateReturn,
  StateTaxInput,
  StateTaxWarning,
} from '../../stateTaxTypes.ts';
import { withBasisLeft } from '../../withBasisLeft.ts';
import {
  VIRGINIA_AGE_DEDUCTION,
  VIRGINIA_MILITARY_SUBTRACTION_CAP,
  VIRGINIA_PERSONAL_EXEMPTIONS,
  type VirginiaAgeDeduction,
} from './figures.ts';

type Row = RetirementDistributionFact;

export const virginia: StateLaw = {
  retirement: virginiaRetirementDelta,
  subtractsRailroad: ['railroadTier1'],
  capsRetirement: true,
  relief: virginiaRelief,
  exemptions: virginiaExemptions,
  pensionBasis: { kind: 'eligiblePlan', isEligible: isTaxedByAnotherState },
};

/**
 * Subtracts the age deduction. Its income test is on the whole year, also for a part-year resident.
 */
function virginiaRelief({
  input,
  options,
  rows,
  status,
  couple,
  slice,
}: StateReturn): StateAdjustment {
  const config = inYear(VIRGINIA_AGE_DEDUCTION, input.year);
  const { householdFacts, federalOverride } = options;
  const claimants = virginiaAgeDeductionClaimants(config, input, householdFacts);
  if (claimants.fullAmount + claimants.incomeTested === 0) return emptyLeafAdjustment();
  const ofYear = virginiaAgeDeduction({
    config,
    fullAmountClaimants: claimants.fullAmount,
    incomeTestedClaimants: claimants.incomeTested,
    married: couple || status === 'marriedFilingSeparately',
    adjustedFederalAgi: virginiaAdjustedFederalAgi(
      input,
      householdFacts,
      slice.personRows ?? rows,
      federalOverride,
    ),
  });
  return { ...ofYear, taxableIncomeDelta: ofYear.taxableIncomeDelta * slice.capShare };
}

function virginiaExemptions({ input, options, facts, couple }: StateReturn): StateAdjustment {
  const config = inYear(VIRGINIA_PERSONAL_EXEMPTIONS, input.year);
  const { exemptionTaxpayerCount = couple ? 2 : 1, exemptionDependentCount = 0 } = facts;
  return subtraction(
    config.perExemption * (exemptionTaxpayerCount + exemptionDependentCount) +
      config.perAgedTaxpayer * virginiaAgedTaxpayerCount(input, options.householdFacts),
  );
}

/**
 * The state's own relief for retirement income, which replaces `bucketExclusion`. Social Security
 * needs none, because Virginia does not tax it.
 */
function virginiaRetirementDelta({ year, rows }: StateRetirementYear): StateAdjustment {
  const priorTaxed = withBasisLeft(rows, (row, basisLeft) =>
    virginiaPriorStateBasisSubtraction({
      enumeratedPlan: isTaxedByAnotherState(row),
      federallyIncluded: row.federallyIncludedAmount,
      knownPriorStateTaxedBasis: basisLeft,
    }),
  );
  return mergeLeafAdjustments([
    virginiaMilitarySubtraction(rows, inYear(VIRGINIA_MILITARY_SUBTRACTION_CAP, year)),
    subtraction(
      virginiaSsTier1Subtraction({
        federallyIncludedSocialSecurity: 0,
        federallyIncludedRailroadTier1: railroadTier1(rows),
      }),
    ),
    ...priorTaxed,
  ]);
}

export function virginiaMilitarySubtraction(
  rows: readonly Row[],
  capPerPerson: number,
): StateAdjustment {
  let total = 0;
  for (const own of rowsByOwner(rows).values()) {
    total += Math.min(militaryTotal(own), capPerPerson);
  }
  return subtraction(
    total,
    rows.filter(({ sourceKind }) => sourceKind === 'unknownPublic').map(() => UNKNOWN_PUBLIC),
  );
}

/** The benefits that Virginia does not tax, as far as they entered the state's income. */
export function virginiaSsTier1Subtraction({
  federallyIncludedSocialSecurity,
  federallyIncludedRailroadTier1,
}: {
  readonly federallyIncludedSocialSecurity: number;
  readonly federallyIncludedRailroadTier1: number;
}): number {
  return Math.max(0, federallyIncludedSocialSecurity) + Math.max(0, federallyIncludedRailroadTier1);
}

/** Va. Code § 58.1-322.02(11): contributions that another state has taxed are not taxed again. */
export function virginiaPriorStateBasisSubtraction({
  enumeratedPlan,
  federallyIncluded,
  knownPriorStateTaxedBasis: basis,
}: {
  readonly enumeratedPlan: boolean;
  readonly federallyIncluded: number;
  readonly knownPriorStateTaxedBasis: number | undefined;
}): StateAdjustment {
  if (!enumeratedPlan) return subtraction(0);
  if (basis === undefined) return refusal(PRIOR_BASIS_UNKNOWN);
  return subtraction(Math.min(Math.max(0, federallyIncluded), Math.max(0, basis)));
}

const ENUMERATED_PLAN_TYPES: ReadonlySet<Row['qualifiedPlanType']> = new Set([
  '401a',
  '401k',
  '457b',
]);

export function virginiaEnumeratedEmployerPlan({ qualifiedPlanType }: Row): boolean {
  return ENUMERATED_PLAN_TYPES.has(qualifiedPlanType);
}

/** Whether another state (`priorTaxState`) taxed contributions that Virginia does not tax again. */
function isTaxedByAnotherState(row: Row): boolean {
  const { priorTaxState, planSystemCode, sourceKind } = row;
  if (priorTaxState === undefined || priorTaxState === 'VA' || planSystemCode === 'VRS') {
    return false;
  }
  return (
    sourceKind === 'ira' ||
    sourceKind === 'federalCivilService' ||
    virginiaEnumeratedEmployerPlan(row)
  );
}

/**
 * How many people can claim the age deduction: in full if they were born by a certain day,
 * otherwise less as income rises.
 */
export function virginiaAgeDeductionClaimants(
  config: VirginiaAgeDeduction,
  input: StateTaxInput,
  householdFacts: StateHouseholdFacts | undefined,
): { readonly fullAmount: number; readonly incomeTested: number } {
  const { minAge, fullAmountBornOnOrBefore } = config;
  const claimants = claimantsAtNextYearStart(householdFacts, input.year);
  let fullAmount = 0;
  let incomeTested = 0;
  const count = (age: number, isFull: boolean) => {
    if (age < minAge) return;
    if (isFull) fullAmount += 1;
    else incomeTested += 1;
  };
  if (claimants !== undefined) {
    for (const { dob, age } of claimants) count(age, dob <= fullAmountBornOnOrBefore);
  } else if (input.agesAlive !== undefined) {
    const fullYear = isoYear(fullAmountBornOnOrBefore);
    for (const age of input.agesAlive) count(age, input.year - Math.floor(age) < fullYear);
  } else {
    incomeTested = Math.max(0, input.peopleAged65Plus);
  }
  return { fullAmount, incomeTested };
}

/** Federal AGI without the benefits that Virginia does not tax. */
export function virginiaAdjustedFederalAgi(
  input: StateTaxInput,
  householdFacts: StateHouseholdFacts | undefined,
  rows: readonly Row[] | undefined,
  federalOverride: FederalOverride | undefined,
): number {
  const { agi, taxableSocialSecurity } = federalIncome(input, householdFacts, federalOverride);
  return agi - Math.max(0, taxableSocialSecurity) - railroadTier1(rows ?? []);
}

export function virginiaAgeDeduction({
  config,
  fullAmountClaimants,
  incomeTestedClaimants,
  married,
  adjustedFederalAgi,
}: {
  readonly config: VirginiaAgeDeduction;
  readonly fullAmountClaimants: number;
  readonly incomeTestedClaimants: number;
  readonly married: boolean;
  readonly adjustedFederalAgi: number;
}): StateAdjustment {
  const threshold = married ? config.marriedAfagiThreshold : config.singleAfagiThreshold;
  const excess = Math.max(0, adjustedFederalAgi - threshold);
  return subtraction(
    config.amount * fullAmountClaimants +
      Math.max(0, config.amount * incomeTestedClaimants - excess),
  );
}

export function virginiaAgedTaxpayerCount(
  input: StateTaxInput,
  householdFacts: StateHouseholdFacts | undefined,
): number {
  const claimants = claimantsAtNextYearStart(householdFacts, input.year);
  return (
    claimants?.filter(({ age }) => age >= 65).length ??
    derivedAge65EligibleCount(householdFacts, input.year) ??
    Math.max(0, input.peopleAged65Plus)
  );
}

/**
 * The people who file, with their ages on January 1 after the year: a birthday on that day counts
 * for the year. Undefined if a date of birth is unknown or invalid.
 */
function claimantsAtNextYearStart(
  householdFacts: StateHouseholdFacts | undefined,
  year: number,
): { readonly dob: string; readonly age: number }[] | undefined {
  const dates = householdFacts?.claimantDatesOfBirth;
  const claimants = (dates ?? []).flatMap((dob) => {
    const age = ageAtYearStart(dob, year + 1);
    return age === undefined ? [] : [{ dob, age }];
  });
  return claimants.length === dates?.length ? claimants : undefined;
}

function federalIncome(
  input: StateTaxInput,
  householdFacts: StateHouseholdFacts | undefined,
  federalOverride: FederalOverride | undefined,
): { readonly agi: number; readonly taxableSocialSecurity: number } {
  const { federalAgi: agi, federallyIncludedSocialSecurity } = householdFacts ?? {};
  if (agi !== undefined && federallyIncludedSocialSecurity !== undefined) {
    return { agi, taxableSocialSecurity: federallyIncludedSocialSecurity };
  }
  if (federalOverride?.taxableSocialSecurity !== undefined) {
    const { taxableSocialSecurity } = federalOverride;
    return { agi: federalOverride.agi, taxableSocialSecurity };
  }
  return federalTaxFigures(input);
}

function railroadTier1(rows: readonly Row[]): number {
  return totalIncluded(rows.filter(({ sourceKind }) => sourceKind === 'railroadTier1'));
}

const UNKNOWN_PUBLIC: StateTaxWarning = {
  code: 'va-military-unknown-public',
  ruleId: 'va-58-1-322-02-18-military',
  message: 'Virginia military subtraction withheld for unknown public source.',
  missingFacts: ['sourceKind'],
};
const PRIOR_BASIS_UNKNOWN: StateTaxWarning = {
  code: 'va-prior-basis-unknown',
  ruleId: 'va-58-1-322-02-11',
  message: 'Virginia paragraph (11) subtraction is zero when prior-state basis is unknown.',
  missingFacts: ['knownPreviouslyTaxedBasis'],
};
