/*
 * Computes Missouri's deduction for retirement income in three parts that are added up: military
 * pay and railroad benefits in full, private pensions up to a cap that falls with income, and
 * public pensions up to a cap less Social Security. The last two are worked out for each owner. A
 * missing fact blocks only the part that needs it, with a warning, and the other parts still
 * count.
 */
import type { StateFilingStatus } from '../../../../params/stateFilingStatus.ts';
import type { StateSourceKind } from '../../../pensionSourceKinds.ts';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import {
  isRailroadSource,
  RAILROAD_KINDS,
  rowsByOwner,
  totalIncluded,
} from '../../distributionRows.ts';
import { relievedRows } from '../../neutralizedRules.ts';
import { ownIncludedSocialSecurity } from '../../recipientBenefits.ts';
import { inYear } from '../../records/byYear.ts';
import { subtraction } from '../../stateAdjustment.ts';
import type { StateLaw } from '../../stateLaw.ts';
import type { StateAdjustment, StateRetirementYear, StateTaxWarning } from '../../stateTaxTypes.ts';
import { MISSOURI_RETIREMENT, type MissouriRetirement } from './figures.ts';

type Row = RetirementDistributionFact;

/**
 * The income tested against the private limits comes from `factsFromReturn`: 60,000 with 8,000 of
 * gains and 2,000 of federal interest becomes 50,000.
 */
export const missouri: StateLaw = {
  retirement: missouriRetirementDelta,
  subtractsRailroad: RAILROAD_KINDS,
  // RSMo 143.121 exempts gains, and 143.124 tests the income without Social Security.
  factsFromReturn: ({ otherIncome, gains, usGovernmentInterest }) => ({
    missouriIncome: otherIncome - gains - usGovernmentInterest,
  }),
};

/** The state's own relief for retirement income, which replaces `bucketExclusion`. */
function missouriRetirementDelta(retirement: StateRetirementYear): StateAdjustment {
  const { record, householdFacts } = retirement;
  const rows = relievedRows(record.retirementPrivate, retirement.rows);
  const config = inYear(MISSOURI_RETIREMENT, retirement.year);
  const { stateFilingStatus, missouriIncome } = householdFacts ?? {};
  const warnings: StateTaxWarning[] = [];
  // Checked outside the loop, so the household is warned once and not for each owner.
  if (stateFilingStatus === undefined || missouriIncome === undefined) {
    warnings.push(FACTS_INCOMPLETE);
  }

  let deducted = missouriMilitaryAndRailroad(rows);
  const owners = rowsByOwner(rows);
  // If only one person has retirement income, and it is not known who receives the household's
  // Social Security, all of it counts as that person's.
  const undivided =
    owners.size === 1 && !householdFacts?.recipientSocialSecurity?.length
      ? householdFacts?.federallyIncludedSocialSecurity
      : undefined;
  for (const [owner, ofOwner] of owners) {
    const privatePension = totalOf(ofOwner, PRIVATE_PENSIONS);
    if (stateFilingStatus !== undefined && missouriIncome !== undefined) {
      deducted += missouriPrivatePensionDeduction(
        stateFilingStatus,
        missouriIncome,
        privatePension,
        config,
      );
    }
    const publicPension = totalOf(ofOwner, PUBLIC_PENSIONS);
    // Skipped before the offset is looked up, so nobody is warned about benefits that would change
    // nothing.
    if (publicPension === 0) continue;
    // The most specific figure wins: amounts allocated to the owner's rows, then the owner's own
    // benefits, then the household's if it can only be this person's. A known 0 ends the search,
    // since `??` passes over missing values only.
    const offset =
      allocatedSocialSecurity(ofOwner) ??
      ownIncludedSocialSecurity(householdFacts, owner) ??
      undivided;
    if (offset === undefined) warnings.push(SOCIAL_SECURITY_UNKNOWN);
    else deducted += missouriPublicPensionDeduction(publicPension, offset, config);
  }
  return subtraction(deducted, warnings);
}

/**
 * The military retired pay and the railroad benefits. Military survivor benefits are not included,
 * because they count as public pensions.
 */
export function missouriMilitaryAndRailroad(rows: readonly Row[]): number {
  return totalIncluded(
    rows.filter((row) => row.sourceKind === 'militaryRetirement' || isRailroadSource(row)),
  );
}

/** RSMo 143.124: each dollar of income above the limit takes a dollar off the deduction. */
export function missouriPrivatePensionDeduction(
  filingStatus: StateFilingStatus,
  missouriIncome: number,
  privatePension: number,
  limits: MissouriRetirement,
): number {
  // The excess comes off the smaller of pension and cap, so a small pension loses its deduction
  // sooner. A single filer with 27,500 of income is 2,500 above the limit: a pension of 9,000
  // still deducts 3,500, one of 2,000 nothing.
  const base = Math.min(limits.privateCap, Math.max(0, privatePension));
  const excess = missouriIncome - phaseoutStart(limits, filingStatus);
  return Math.max(0, base - Math.max(0, excess));
}

/**
 * RSMo 143.124 deducts public pensions up to the largest Social Security benefit, less the taxable
 * part of the person's own benefit.
 */
export function missouriPublicPensionDeduction(
  publicPension: number,
  socialSecurityOffset: number,
  { publicCap }: MissouriRetirement,
): number {
  // The cap applies before the offset. For 60,000 and an offset of 12,000 this gives 37,824; the
  // other order would give 48,000.
  return Math.max(0, Math.min(publicPension, publicCap) - Math.max(0, socialSecurityOffset));
}

function phaseoutStart(limits: MissouriRetirement, filingStatus: StateFilingStatus): number {
  switch (filingStatus) {
    case 'marriedFilingJointly':
    case 'qualifyingSurvivingSpouse':
      return limits.privatePhaseoutJoint;
    case 'marriedFilingSeparately':
      return limits.privatePhaseoutMfs;
    // Includes heads of household, who have the single filer's limit.
    default:
      return limits.privatePhaseoutSingle;
  }
}

/**
 * A source kind must not appear both here and in `PUBLIC_PENSIONS`, nor among the kinds deducted
 * in full, or its rows would be deducted twice.
 */
const PRIVATE_PENSIONS: readonly StateSourceKind[] = [
  'ordinaryPrivatePension',
  'ira',
  'employerPlan',
];

const PUBLIC_PENSIONS: readonly StateSourceKind[] = [
  'federalCivilService',
  'stateLocalPublic',
  'militarySurvivor',
];

function totalOf(rows: readonly Row[], sources: readonly StateSourceKind[]): number {
  return totalIncluded(rows.filter(({ sourceKind }) => sources.includes(sourceKind)));
}

function allocatedSocialSecurity(rows: readonly Row[]): number | undefined {
  let total = 0;
  for (const { taxableSocialSecurityAllocated: allocated } of rows) {
    // One row without an allocation makes the sum unknown, even if that row is a private pension.
    // A partial sum would understate the offset and deduct too much.
    if (allocated === undefined) return undefined;
    total += Math.max(0, allocated);
  }
  return total;
}

const FACTS_INCOMPLETE: StateTaxWarning = {
  code: 'mo-retirement-facts-incomplete',
  ruleId: 'mo-retirement-deductions',
  message: 'Missouri retirement deductions require Missouri income and full filing status.',
  missingFacts: ['missouriIncome', 'stateFilingStatus'],
};

/**
 * Given once for each owner whose public pension goes undeducted.
 */
const SOCIAL_SECURITY_UNKNOWN: StateTaxWarning = {
  code: 'mo-public-ss-offset-unknown',
  message: 'Missouri public pension subtraction requires the owner Social Security subtraction.',
  missingFacts: ['taxableSocialSecurityAllocated'],
};
