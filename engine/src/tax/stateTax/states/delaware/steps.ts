/*
 * Computes Delaware's retirement relief per owner from the record's private retirement rule and
 * the yearly `DELAWARE_PENSION` caps. Rows pass `relievedRows`, are grouped by owner and lose
 * those not known to be free of the early-distribution bar. The rest are summed as ordinary or
 * military, and the owner's age against `minAge` decides how the caps combine. Warnings gather in
 * one array that the helpers fill as they go and that leaves with the final subtraction.
 */
import type { StateSourceKind } from '../../../pensionSourceKinds.ts';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import {
  includedAmount,
  isMilitarySource,
  isRailroadSource,
  isUnclassifiedSource,
  rowsByOwner,
} from '../../distributionRows.ts';
import { capPerPerson, relievedRows } from '../../neutralizedRules.ts';
import { inYear } from '../../records/byYear.ts';
import { subtraction } from '../../stateAdjustment.ts';
import type { StateLaw } from '../../stateLaw.ts';
import type { StateAdjustment, StateRetirementYear, StateTaxWarning } from '../../stateTaxTypes.ts';
import { DELAWARE_PENSION, type DelawarePension } from './figures.ts';

type Row = RetirementDistributionFact;

export const delaware: StateLaw = { retirement: delawareRetirementDelta };

/** The state's own relief for retirement income, which replaces `bucketExclusion`. */
function delawareRetirementDelta({ record, rows, year }: StateRetirementYear): StateAdjustment {
  const warnings: StateTaxWarning[] = [];
  // Supplies the per-person cap and the age limit. With no `minAge` the limit is 0, so nobody
  // counts as younger.
  const { retirementPrivate: rule } = record;
  const caps = inYear(DELAWARE_PENSION, year);
  let excluded = 0;
  // Grouping comes before capping, so one person's unused cap cannot shelter another's income.
  for (const ofOwner of rowsByOwner(relievedRows(rule, rows)).values()) {
    // Filtering also records warnings, so it must run once per owner.
    const pensions = ofOwner.filter((row) => isNotEarly(row, warnings));
    const [first] = pensions;
    if (first === undefined) continue;
    // A single row without a known age withholds the owner's relief, because the age of the first
    // row is used for all of them below.
    if (pensions.some(({ recipientAgeKnown }) => !recipientAgeKnown)) {
      warnings.push(AGE_UNKNOWN);
      continue;
    }
    // 30 Del. C. § 1106(b)(3): from `minAge` on, the exclusion is higher and covers IRAs too.
    const isYounger = first.recipientAgeYears < (rule.minAge ?? 0);
    const { ordinary, military } = pensionAmounts(pensions, isYounger, warnings);
    // For the older group in 2026, 3,000 from an IRA and 20,000 military give 12,500 either way.
    // In 2027 the military cap of 15,000 makes military pay alone the larger.
    excluded += isYounger
      ? delawareUnder60PensionDeduction(ordinary, military, caps)
      : Math.max(
          Math.min(caps.militaryCap, military),
          Math.min(capPerPerson(rule), ordinary + military),
        );
  }
  return subtraction(excluded, warnings);
}

/** The ordinary or the military deduction, whichever is larger: never both. */
export function delawareUnder60PensionDeduction(
  ordinaryAmount: number,
  militaryAmount: number,
  { ordinaryCap, militaryCap }: DelawarePension,
): number {
  // Each amount is capped before the comparison: 5,000 ordinary and 1,500 military under the 2026
  // caps give 2,000 and 1,500, so 2,000.
  return Math.max(Math.min(ordinaryCap, ordinaryAmount), Math.min(militaryCap, militaryAmount));
}

function isNotEarly({ earlyDistributionDisqualifier }: Row, warnings: StateTaxWarning[]): boolean {
  if (earlyDistributionDisqualifier === 'unknown') warnings.push(EARLY_UNKNOWN);
  // Only the text 'false' lets a row through. An unknown status withholds relief instead of
  // assuming it.
  return earlyDistributionDisqualifier === 'false';
}

/**
 * Sources that count as ordinary below the minimum age. IRAs are not among them.
 */
const PENSIONS_UNDER_60: ReadonlySet<StateSourceKind> = new Set([
  'ordinaryPrivatePension',
  'employerPlan',
  'federalCivilService',
  'stateLocalPublic',
]);

function pensionAmounts(
  rows: readonly Row[],
  isYounger: boolean,
  warnings: StateTaxWarning[],
): { readonly ordinary: number; readonly military: number } {
  let ordinary = 0;
  let military = 0;
  for (const row of rows) {
    // The order matters: for the older group the last branch takes whatever is not railroad
    // income, so unclassified and military rows must be caught first.
    if (isUnclassifiedSource(row)) warnings.push(SOURCE_UNKNOWN);
    else if (isMilitarySource(row)) military += includedAmount(row);
    else if (isYounger ? PENSIONS_UNDER_60.has(row.sourceKind) : !isRailroadSource(row)) {
      ordinary += includedAmount(row);
    }
  }
  return { ordinary, military };
}

const EARLY_UNKNOWN: StateTaxWarning = {
  code: 'de-pension-early-unknown',
  ruleId: 'de-early-distribution-gate',
  message:
    'Delaware pension exclusion withheld for a distribution with unknown early-distribution status.',
  missingFacts: ['earlyDistributionDisqualifier'],
};

/**
 * Raised once per owner, however many rows lack an age, because the loop then moves on.
 */
const AGE_UNKNOWN: StateTaxWarning = {
  code: 'de-pension-age-unknown',
  ruleId: 'de-under-60-pension-deduction',
  message: 'Delaware under-60 pension deduction requires recipient age.',
  missingFacts: ['recipientAgeYears'],
};

/**
 * Raised for each unclassified row. The owner's other rows still count.
 */
const SOURCE_UNKNOWN: StateTaxWarning = {
  code: 'de-pension-source-unknown',
  ruleId: 'de-under-60-pension-deduction',
  message: 'Delaware pension exclusion requires a characterized qualifying source.',
  missingFacts: ['sourceKind'],
};
