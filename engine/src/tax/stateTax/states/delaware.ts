/*
 * Adds up Delaware's relief for retirement income owner by owner and returns it as one subtraction
 * with its warnings. Each owner's rows are first cut to those known not to be early distributions,
 * then summed into ordinary and military amounts. Age decides which sources count and which caps
 * apply. The helpers push into one shared `warnings` array while they filter and sum, so calling
 * them again on the same rows would repeat warnings.
 */
import type { StateSourceKind } from '../../pensionSourceKinds.ts';
import type { RetirementDistributionFact } from '../../retirementDistributionFacts.ts';
import {
  includedAmount,
  isMilitarySource,
  isRailroadSource,
  isUnclassifiedSource,
  rowsByOwner,
} from '../distributionRows.ts';
import { latestPublishedRule } from '../latestPublishedRule.ts';
import { emptyLeafAdjustment, subtraction } from '../stateAdjustment.ts';
import type { StateLaw } from '../stateLaw.ts';
import type { StateAdjustment, StateRetirementYear, StateTaxWarning } from '../stateTaxTypes.ts';
import { capPerPerson } from './neutralizedRules.ts';

type Row = RetirementDistributionFact;

export const delaware: StateLaw = { retirement: delawareRetirementDelta };

/** 30 Del. C. § 1106(b)(3): from this age the exclusion is higher, and covers IRAs too. */
const FULL_EXCLUSION_AGE = 60;

/** The state's whole relief for retirement income. */
export function delawareRetirementDelta({ record, rows }: StateRetirementYear): StateAdjustment {
  const warnings: StateTaxWarning[] = [];
  // May be undefined, which matters only for owners of 60 or more.
  const cap = capPerPerson(record.retirementPrivate);
  // With no entry the cap is 0, so military pay counts only within the combined exclusion.
  const militaryCap = record.delawareMilitaryPension60Plus?.militaryCap ?? 0;
  let excluded = 0;
  // Caps apply to each person: two owners of 62 with 20,000 of IRA income each and a cap of 12,500
  // exclude 25,000 together.
  for (const ofOwner of rowsByOwner(rows).values()) {
    const pensions = ofOwner.filter((row) => isNotEarly(row, warnings));
    const [first] = pensions;
    // An owner with no rows left gets no relief and no age warning.
    if (first === undefined) continue;
    // One row of unknown age rules out the owner's whole relief, since age selects both sources
    // and caps.
    if (pensions.some(({ recipientAgeKnown }) => !recipientAgeKnown)) {
      warnings.push(AGE_UNKNOWN);
      continue;
    }
    // The first row's age stands for all of this owner's rows.
    const age = first.recipientAgeYears;
    const { ordinary, military } = pensionAmounts(pensions, age, warnings);
    // From 60 on, the larger of two amounts counts. With a cap of 12,500, a military cap of
    // 15,000, 3,000 ordinary and 20,000 military, 15,000 for military pay alone beats 12,500 for
    // everything.
    if (age < FULL_EXCLUSION_AGE) {
      // The deduction comes back as a negative change in taxable income, so `-=` adds it to the
      // total.
      excluded -= delawareUnder60PensionDeduction(
        age,
        ordinary,
        military,
        record.delawareUnder60Pension,
      ).taxableIncomeDelta;
    } else if (cap === undefined) warnings.push(CAP_MISSING);
    else excluded += Math.max(Math.min(militaryCap, military), Math.min(cap, ordinary + military));
  }
  return subtraction(excluded, warnings);
}

/** The ordinary or the military deduction, whichever is larger: never both. */
export function delawareUnder60PensionDeduction(
  recipientAgeYears: number,
  ordinaryAmount: number,
  militaryAmount: number,
  caps: { readonly ordinaryCap: number; readonly militaryCap: number } | undefined,
): StateAdjustment {
  // Caps passed in come first, then the latest published rule. If neither exists, both are 0 and
  // nothing is deducted.
  const { ordinaryCap = 0, militaryCap = 0 } =
    caps ?? latestPublishedRule('DE', 'delawareUnder60Pension') ?? {};
  // Guards direct callers. `delawareRetirementDelta` calls this only below 60.
  if (recipientAgeYears >= FULL_EXCLUSION_AGE) return emptyLeafAdjustment();
  return subtraction(
    Math.max(Math.min(ordinaryCap, ordinaryAmount), Math.min(militaryCap, militaryAmount)),
  );
}

function isNotEarly({ earlyDistributionDisqualifier }: Row, warnings: StateTaxWarning[]): boolean {
  if (earlyDistributionDisqualifier === 'unknown') warnings.push(EARLY_UNKNOWN);
  // The fact is text, not a boolean. Both 'true' and 'unknown' drop the row, but only 'unknown'
  // leaves a warning.
  return earlyDistributionDisqualifier === 'false';
}

/**
 * IRAs are absent, so they earn nothing before 60. Military pay is summed before this set is
 * consulted.
 */
const PENSIONS_UNDER_60: ReadonlySet<StateSourceKind> = new Set([
  'ordinaryPrivatePension',
  'employerPlan',
  'federalCivilService',
  'stateLocalPublic',
]);

function pensionAmounts(
  rows: readonly Row[],
  age: number,
  warnings: StateTaxWarning[],
): { readonly ordinary: number; readonly military: number } {
  let ordinary = 0;
  let military = 0;
  for (const row of rows) {
    // Tested first, so an unclassified row adds to neither sum and warns once per row.
    if (isUnclassifiedSource(row)) warnings.push(SOURCE_UNKNOWN);
    else if (isMilitarySource(row)) military += includedAmount(row);
    else if (
      age < FULL_EXCLUSION_AGE ? PENSIONS_UNDER_60.has(row.sourceKind) : !isRailroadSource(row)
    ) {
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

const AGE_UNKNOWN: StateTaxWarning = {
  code: 'de-pension-age-unknown',
  ruleId: 'de-under-60-pension-deduction',
  message: 'Delaware under-60 pension deduction requires recipient age.',
  missingFacts: ['recipientAgeYears'],
};

const SOURCE_UNKNOWN: StateTaxWarning = {
  code: 'de-pension-source-unknown',
  ruleId: 'de-under-60-pension-deduction',
  message: 'Delaware pension exclusion requires a characterized qualifying source.',
  missingFacts: ['sourceKind'],
};

/**
 * Pushed for each owner of 60 or more when the record has no cap. That owner gets no exclusion.
 */
const CAP_MISSING: StateTaxWarning = {
  code: 'de-pension-cap-pack-missing',
  ruleId: 'de-pension-exclusion-age-60',
  message:
    'Delaware age-60 pension exclusion requires an annual cap from the published parameter set.',
  missingFacts: ['retirementPrivate.capPerPerson'],
};
