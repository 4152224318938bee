import type { StateFilingStatus } from '../../../../params/stateFilingStatus.ts';
import type { StateSourceKind } from '../../../pensionSourceKinds.ts';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import { isMilitarySource, totalIncluded } from '../../distributionRows.ts';
import { inYear } from '../../records/byYear.ts';
import { emptyLeafAdjustment, refusal, subtraction } from '../../stateAdjustment.ts';
import type { StateLaw } from '../../stateLaw.ts';
import type { StateAdjustment, StateRetirementYear, StateTaxWarning } from '../../stateTaxTypes.ts';
import { IDAHO_QUALIFIED_RETIREMENT_CAPS } from './figures.ts';

type Row = RetirementDistributionFact;

export const idaho: StateLaw = { retirement: idahoRetirementDelta, capsRetirement: true };

/** The state's own relief for retirement income, which replaces `bucketExclusion`. */
function idahoRetirementDelta({
  year,
  rows,
  householdFacts,
}: StateRetirementYear): StateAdjustment {
  const { stateFilingStatus, householdGrossSocialSecurity, householdGrossRailroadBenefits } =
    householdFacts ?? {};
  if (
    stateFilingStatus === undefined ||
    householdGrossSocialSecurity === undefined ||
    householdGrossRailroadBenefits === undefined
  ) {
    return refusal(FACTS_INCOMPLETE);
  }
  const qualifying = rows.filter(qualifies);
  return idahoQualifiedRetirementDeduction({
    filingStatus: stateFilingStatus,
    qualifyingBenefits: totalIncluded(qualifying),
    grossSocialSecurity: householdGrossSocialSecurity,
    grossRailroadBenefits: householdGrossRailroadBenefits,
    planProven: qualifying.length > 0 || !rows.some(mayQualify),
    caps: inYear(IDAHO_QUALIFIED_RETIREMENT_CAPS, year),
  });
}

/**
 * Deducts qualifying pensions up to a ceiling, which Social Security and railroad benefits use up
 * first. Married people who file separately get no deduction.
 */
export function idahoQualifiedRetirementDeduction(facts: {
  readonly filingStatus: StateFilingStatus;
  readonly qualifyingBenefits: number;
  readonly grossSocialSecurity: number;
  readonly grossRailroadBenefits: number;
  readonly planProven: boolean;
  readonly caps: { readonly single: number; readonly joint: number };
}): StateAdjustment {
  const { filingStatus, planProven } = facts;
  if (filingStatus === 'marriedFilingSeparately') return emptyLeafAdjustment();
  if (!planProven) return refusal(PLAN_UNPROVEN);
  const joint =
    filingStatus === 'marriedFilingJointly' || filingStatus === 'qualifyingSurvivingSpouse';
  const ceiling = facts.caps[joint ? 'joint' : 'single'];
  const room =
    ceiling - Math.max(0, facts.grossSocialSecurity) - Math.max(0, facts.grossRailroadBenefits);
  return subtraction(Math.min(Math.max(0, room), facts.qualifyingBenefits));
}

/**
 * Idaho Code § 63-3022A: from 65, or from 62 for the disabled. Military pay qualifies from 62 on,
 * and in some cases earlier.
 */
const DEDUCTION_AGE = 65;
const DISABLED_DEDUCTION_AGE = 62;
const MILITARY_DEDUCTION_AGE = 62;

/** Pension systems whose payments qualify, by kind of source. Military pay needs no entry. */
const QUALIFYING_PLANS: Readonly<Partial<Record<StateSourceKind, readonly string[]>>> = {
  federalCivilService: ['CSRS', 'FSRDS'],
  stateLocalPublic: ['ID-POLICE-FIRE', 'IDAHO-POLICE-FIRE'],
};

function qualifies(row: Row): boolean {
  const { sourceKind, planSystemCode = '', recipientDisabled = false } = row;
  const age = row.recipientAgeKnown ? row.recipientAgeYears : 0;
  if (isMilitarySource(row)) {
    return (
      recipientDisabled ||
      age >= MILITARY_DEDUCTION_AGE ||
      row.idahoEmploymentRequiresFederalReturn === true
    );
  }
  return (
    age >= (recipientDisabled ? DISABLED_DEDUCTION_AGE : DEDUCTION_AGE) &&
    QUALIFYING_PLANS[sourceKind]?.includes(planSystemCode) === true
  );
}

function mayQualify(row: Row): boolean {
  return isMilitarySource(row) || row.sourceKind in QUALIFYING_PLANS;
}

const QUALIFIED_RETIREMENT = 'idaho-63-3022a-qualified-retirement';

const FACTS_INCOMPLETE: StateTaxWarning = {
  code: 'id-retirement-facts-incomplete',
  ruleId: QUALIFIED_RETIREMENT,
  message:
    'Idaho retirement deduction requires full filing status and household Social Security/Railroad totals.',
  missingFacts: [
    'stateFilingStatus',
    'householdGrossSocialSecurity',
    'householdGrossRailroadBenefits',
  ],
};

const PLAN_UNPROVEN: StateTaxWarning = {
  code: 'id-3022a-plan-unproven',
  ruleId: QUALIFIED_RETIREMENT,
  message: 'Idaho §63-3022A deduction withheld without qualifying plan/source proof.',
  missingFacts: ['sourceKind', 'planSystemCode'],
};
