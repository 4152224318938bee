import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import {
  includedAmount,
  isMilitarySource,
  isRailroadSource,
  isUnclassifiedSource,
  RAILROAD_KINDS,
  rowsByOwner,
} from '../../distributionRows.ts';
import { capPerPerson } from '../../neutralizedRules.ts';
import { subtraction } from '../../stateAdjustment.ts';
import type { StateLaw } from '../../stateLaw.ts';
import type { StateAdjustment, StateRetirementYear, StateTaxWarning } from '../../stateTaxTypes.ts';

type Row = RetirementDistributionFact;

export const arkansas: StateLaw = {
  retirement: arkansasRetirementDelta,
  subtractsRailroad: RAILROAD_KINDS,
};

/** The state's own relief for retirement income, which replaces `bucketExclusion`. */
function arkansasRetirementDelta({ record, rows }: StateRetirementYear): StateAdjustment {
  return arkansasRetirementExclusion(rows, capPerPerson(record.retirementPrivate));
}

/**
 * Exempts military pay, railroad benefits, and a capped amount of other qualifying retirement
 * income.
 */
export function arkansasRetirementExclusion(
  rows: readonly Row[],
  ordinaryCap: number,
): StateAdjustment {
  const warnings: StateTaxWarning[] = [];
  let excluded = 0;
  for (const ofOwner of rowsByOwner(rows).values()) {
    let railroad = 0;
    let military = 0;
    let ordinary = 0;
    for (const row of ofOwner) {
      const amount = includedAmount(row);
      if (amount === 0) continue;
      if (isRailroadSource(row)) railroad += amount;
      else if (isMilitarySource(row)) military += amount;
      else if (isOrdinaryRetirementIncome(row, warnings)) ordinary += amount;
    }
    // Military pay uses up the cap.
    excluded += railroad + military + Math.min(ordinary, Math.max(0, ordinaryCap - military));
  }
  return subtraction(excluded, warnings);
}

function isOrdinaryRetirementIncome(row: Row, warnings: StateTaxWarning[]): boolean {
  if (isUnclassifiedSource(row)) {
    warnings.push(SOURCE_UNKNOWN);
    return false;
  }
  if (row.sourceKind !== 'ira') return row.sourceKind !== 'governmentSurvivor';
  const qualifies = iraDistributionQualifies(row);
  if (qualifies === undefined) warnings.push(IRA_AGE_UNKNOWN);
  return qualifies ?? false;
}

/** Ark. Code § 26-51-307: from 59½, or early after death or disability. */
const IRA_DISTRIBUTION_AGE = 59.5;

function iraDistributionQualifies(row: Row): boolean | undefined {
  const { ageAtDistributionYears, minimumAgeAtDistributionYears = 0, cause } = row;
  if (cause === 'death' || cause === 'disability' || row.recipientDisabled) return true;
  if (minimumAgeAtDistributionYears >= IRA_DISTRIBUTION_AGE) return true;
  if (ageAtDistributionYears === undefined) return undefined;
  return ageAtDistributionYears >= IRA_DISTRIBUTION_AGE;
}

const ORDINARY_EXEMPTION = 'aca-26-51-307-six-thousand-retirement-exemption';

const SOURCE_UNKNOWN: StateTaxWarning = {
  code: 'ar-retirement-source-unknown',
  ruleId: ORDINARY_EXEMPTION,
  message:
    'Arkansas ordinary retirement exclusion withheld for unknown source identity; no deduction granted by guess.',
  missingFacts: ['sourceKind'],
};

const IRA_AGE_UNKNOWN: StateTaxWarning = {
  code: 'ar-ira-age-unknown',
  message:
    'Arkansas IRA exclusion requires known distribution age or death/disability qualification.',
  missingFacts: ['ageAtDistributionYears'],
};
