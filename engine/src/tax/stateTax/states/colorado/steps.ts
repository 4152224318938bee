import type { StateSourceKind } from '../../../pensionSourceKinds.ts';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import type { StateHouseholdFacts } from '../../../stateHouseholdFacts.ts';
import {
  isRailroadSource,
  RAILROAD_KINDS,
  rowsByOwner,
  totalIncluded,
} from '../../distributionRows.ts';
import { relievedRows } from '../../neutralizedRules.ts';
import { ownIncludedSocialSecurity } from '../../recipientBenefits.ts';
import { inYear } from '../../records/byYear.ts';
import { addition, mergeLeafAdjustments, refusal, subtraction } from '../../stateAdjustment.ts';
import { recordDeduction } from '../../stateDeduction.ts';
import type { StateLaw } from '../../stateLaw.ts';
import type {
  StateAdjustment,
  StateRetirementYear,
  StateReturn,
  StateTaxWarning,
} from '../../stateTaxTypes.ts';
import {
  COLORADO_RETIREMENT,
  type ColoradoDeductionAddback,
  type ColoradoRetirement,
  HIGH_AGI_FEDERAL_DEDUCTION_ADDBACK,
} from './figures.ts';

type Row = RetirementDistributionFact;

export const colorado: StateLaw = {
  retirement: coloradoRetirementDelta,
  subtractsRailroad: RAILROAD_KINDS,
  deduction: coloradoDeduction,
};

export interface ColoradoRecipient {
  readonly ownerPersonId: string;
  readonly ageYears: number;
  readonly taxableSocialSecurityAllocated: number;
  readonly qualifyingPensionAnnuity: number;
  readonly deathOrDisabilitySurvivorUnder55: boolean;
}

/** The state's own relief for retirement income, which replaces `bucketExclusion`. */
function coloradoRetirementDelta(retirement: StateRetirementYear): StateAdjustment {
  const { year, rows, householdFacts } = retirement;
  if (householdFacts?.federalAgi === undefined || householdFacts.stateFilingStatus === undefined) {
    return refusal(FACTS_MISSING);
  }
  const warnings: StateTaxWarning[] = [];
  const benefits = coloradoSsPensionSubtraction(
    inYear(COLORADO_RETIREMENT, year),
    householdFacts.stateFilingStatus === 'marriedFilingJointly' ? 'marriedFilingJointly' : 'single',
    householdFacts.federalAgi,
    coloradoRecipients(retirement, householdFacts, warnings),
  );
  return subtraction(coloradoRailroadSubtraction(rows) - benefits.taxableIncomeDelta, [
    ...warnings,
    ...benefits.warnings,
  ]);
}

/** C.R.S. § 39-22-104(4)(f): each of the two ages has its cap. */
const FULL_CAP_AGE = 65;
const REDUCED_CAP_AGE = 55;

/**
 * Social Security and pensions share one cap a person. Social Security may exceed it from 65, and
 * from 55 at a moderate income.
 */
export function coloradoSsPensionSubtraction(
  caps: ColoradoRetirement,
  filingStatus: 'marriedFilingJointly' | 'single',
  federalAgi: number,
  recipients: readonly ColoradoRecipient[],
): StateAdjustment {
  const moderateIncome =
    federalAgi <= (filingStatus === 'marriedFilingJointly' ? caps.ssAgiJoint : caps.ssAgiNonjoint);

  let subtracted = 0;
  for (const recipient of recipients) {
    const { ageYears, taxableSocialSecurityAllocated: socialSecurity } = recipient;
    let cap = 0;
    if (ageYears >= FULL_CAP_AGE) cap = caps.age65Cap;
    else if (ageYears >= REDUCED_CAP_AGE || recipient.deathOrDisabilitySurvivorUnder55) {
      cap = caps.age55Cap;
    }
    if (ageYears >= FULL_CAP_AGE || (ageYears >= REDUCED_CAP_AGE && moderateIncome)) {
      cap = Math.max(cap, socialSecurity);
    }
    subtracted += Math.min(cap, socialSecurity + recipient.qualifyingPensionAnnuity);
  }
  return subtraction(subtracted);
}

export function coloradoRailroadSubtraction(rows: readonly Row[]): number {
  return totalIncluded(rows.filter(isRailroadSource));
}

/** The federal deduction. If income is high, the part of it above a small amount is added back. */
function coloradoDeduction(stateReturn: StateReturn, stateIncome: number): StateAdjustment {
  const deduction = recordDeduction(stateReturn, stateIncome);
  const { input, couple, federal } = stateReturn;
  const config = inYear(HIGH_AGI_FEDERAL_DEDUCTION_ADDBACK, input.year);
  const deducted = 0 - deduction.taxableIncomeDelta;
  return mergeLeafAdjustments([
    deduction,
    coloradoHighAgiFederalDeductionAddback(config, federal().agi, couple, deducted),
  ]);
}

/** Adds back the part of the federal deduction above a small amount, if income is high. */
export function coloradoHighAgiFederalDeductionAddback(
  limits: ColoradoDeductionAddback,
  federalAgi: number,
  joint: boolean,
  federalDeductionUsed: number,
): StateAdjustment {
  const retained = joint ? limits.retainJoint : limits.retainSingle;
  return addition(
    federalAgi < limits.agiTrigger ? 0 : Math.max(0, federalDeductionUsed - retained),
  );
}

/** Everybody with retirement income, then the others in `recipientSocialSecurity`. */
function coloradoRecipients(
  { record, rows, remainingRows }: StateRetirementYear,
  householdFacts: StateHouseholdFacts,
  warnings: StateTaxWarning[],
): readonly ColoradoRecipient[] {
  const byOwner = rowsByOwner(rows);
  const pensions = rowsByOwner(
    relievedRows(record.retirementPrivate, remainingRows).filter(isQualifyingPension),
  );
  const owners = new Set(byOwner.keys());
  for (const { ownerPersonId } of householdFacts.recipientSocialSecurity ?? []) {
    owners.add(ownerPersonId);
  }
  return Array.from(owners, (ownerPersonId): ColoradoRecipient => {
    const ofOwner = byOwner.get(ownerPersonId) ?? [];
    const ageYears = ageOf(ownerPersonId, ofOwner, householdFacts);
    if (ageYears === undefined) warnings.push(AGE_UNKNOWN);
    return {
      ownerPersonId,
      ageYears: ageYears ?? 0,
      taxableSocialSecurityAllocated: Math.max(
        0,
        socialSecurityOf(ownerPersonId, ofOwner, householdFacts, warnings),
      ),
      qualifyingPensionAnnuity: totalIncluded(pensions.get(ownerPersonId) ?? []),
      deathOrDisabilitySurvivorUnder55: ofOwner.some(
        (row) => row.deathOrDisabilitySurvivorUnder55 || row.sourceKind === 'militarySurvivor',
      ),
    };
  });
}

const PENSION_SOURCES: ReadonlySet<StateSourceKind> = new Set([
  'ordinaryPrivatePension',
  'ira',
  'employerPlan',
  'federalCivilService',
  'stateLocalPublic',
  'militarySurvivor',
]);

/**
 * Military retired pay only counts from 55 on. Younger people have an exclusion of their own,
 * through 2028.
 */
function isQualifyingPension({ sourceKind, recipientAgeYears }: Row): boolean {
  return (
    PENSION_SOURCES.has(sourceKind) ||
    (sourceKind === 'militaryRetirement' && recipientAgeYears >= REDUCED_CAP_AGE)
  );
}

function ageOf(
  personId: string,
  rows: readonly Row[],
  { ownerStateTaxFacts }: StateHouseholdFacts,
): number | undefined {
  return (
    rows.find(({ recipientAgeKnown }) => recipientAgeKnown)?.recipientAgeYears ??
    ownerStateTaxFacts?.find(({ ownerPersonId }) => ownerPersonId === personId)?.recipientAgeYears
  );
}

function socialSecurityOf(
  personId: string,
  rows: readonly Row[],
  householdFacts: StateHouseholdFacts,
  warnings: StateTaxWarning[],
): number {
  const allocations = new Set<number>();
  for (const { taxableSocialSecurityAllocated: allocated } of rows) {
    if (allocated !== undefined) allocations.add(allocated);
  }
  const [allocated] = allocations;
  const known =
    ownIncludedSocialSecurity(householdFacts, personId) ??
    (allocations.size === 1 ? allocated : undefined);
  if (known === undefined || allocations.size > 1) warnings.push(ALLOCATION_UNKNOWN);
  return known ?? 0;
}

const FACTS_MISSING: StateTaxWarning = {
  code: 'co-ss-pension-facts-missing',
  ruleId: 'co-ss-pension-shared-cap',
  message: 'Colorado SS/pension subtraction requires federal AGI and filing status.',
  missingFacts: ['federalAgi', 'stateFilingStatus'],
};

const AGE_UNKNOWN: StateTaxWarning = {
  code: 'co-recipient-age-unknown',
  message: 'Colorado retirement subtraction requires known recipient age.',
  missingFacts: ['ownerStateTaxFacts.recipientAgeYears'],
};

const ALLOCATION_UNKNOWN: StateTaxWarning = {
  code: 'co-ss-allocation-unknown',
  message: 'Colorado needs one reconciled annual Social Security inclusion per recipient.',
  missingFacts: ['recipientSocialSecurity.federallyIncludedSocialSecurity'],
};
