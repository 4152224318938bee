/*
 * Computes Louisiana's relief for retirement income as the sum of two exemptions. The first takes
 * federal, military, railroad and Louisiana public pensions in full at any age; the second takes
 * other classified income up to a cap for each person of sufficient age. Both consult
 * isExemptAtAnyAge, which keeps a row from being exempted twice. Rows with an unknown source or
 * age leave warnings beside the total.
 */
import { addAmount } from '../../../../foundation/addAmount.ts';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import {
  includedAmount,
  isMilitarySource,
  isRailroadSource,
  isUnclassifiedSource,
  RAILROAD_KINDS,
} from '../../distributionRows.ts';
import { capPerPerson, relievedRows } from '../../neutralizedRules.ts';
import type { RetirementRule } from '../../records/stateRecord.ts';
import { mergeLeafAdjustments, subtraction } from '../../stateAdjustment.ts';
import type { StateLaw } from '../../stateLaw.ts';
import type { StateAdjustment, StateRetirementYear, StateTaxWarning } from '../../stateTaxTypes.ts';

type Row = RetirementDistributionFact;

export const louisiana: StateLaw = {
  retirement: louisianaRetirementDelta,
  subtractsRailroad: RAILROAD_KINDS,
};

/** The state's own relief for retirement income, which replaces `bucketExclusion`. */
function louisianaRetirementDelta({ record, rows }: StateRetirementYear): StateAdjustment {
  // The first exemption sees only the rows relieved under the public rule, the second sees them
  // all and skips by itself what is exempt at any age.
  return mergeLeafAdjustments([
    louisianaFederalRailroadExclusion(relievedRows(record.retirementPublic, rows)),
    louisianaAge65RetirementExemption(rows, record.retirementPrivate),
  ]);
}

export function louisianaFederalRailroadExclusion(rows: readonly Row[]): StateAdjustment {
  const warnings: StateTaxWarning[] = [];
  let excluded = 0;
  for (const row of rows) {
    // A row that is neither exempt nor unknown passes without a warning, because the capped
    // exemption may still take it.
    if (isExemptAtAnyAge(row)) excluded += includedAmount(row);
    else if (row.sourceKind === 'unknownPublic') warnings.push(PUBLIC_SOURCE_UNKNOWN);
  }
  return subtraction(excluded, warnings);
}

export function louisianaAge65RetirementExemption(
  rows: readonly Row[],
  rule: RetirementRule,
): StateAdjustment {
  const warnings: StateTaxWarning[] = [];
  const totals = new Map<string, number>();
  // A rule without a minimum age admits every known age from 0 up.
  const { minAge = 0 } = rule;
  for (const row of rows) {
    // Age is checked before the full exemption, so federal pay of 8,000 at an unknown age warns
    // here although the other function still exempts it.
    if (!row.recipientAgeKnown) warnings.push(AGE_UNKNOWN);
    else if (isExemptAtAnyAge(row)) continue;
    else if (isUnclassifiedSource(row)) warnings.push(SOURCE_UNKNOWN);
    else if (row.recipientAgeYears >= minAge) {
      // Amounts are summed by owner before the cap applies; capping each row would grant one
      // person several caps.
      addAmount(totals, row.ownerPersonId, includedAmount(row));
    }
  }
  let excluded = 0;
  // An owner with 8,000 and 9,000 gets 12,324 of 17,000, and what one owner leaves unused does not
  // pass to another.
  for (const total of totals.values()) excluded += Math.min(total, capPerPerson(rule));
  return subtraction(excluded, warnings);
}

/**
 * La. R.S. 47:44.2 exempts what the federal government pays to its retirees, military and civil,
 * and railroad benefits; the state's own systems are exempt by the laws that set them up. A state
 * or local pension counts as one of Louisiana unless another state is named.
 */
function isExemptAtAnyAge(row: Row): boolean {
  // A Texas public pension fails here but is not lost: it falls to the capped exemption.
  return (
    row.sourceKind === 'federalCivilService' ||
    isMilitarySource(row) ||
    isRailroadSource(row) ||
    (row.sourceKind === 'stateLocalPublic' && (row.planJurisdiction ?? 'LA') === 'LA')
  );
}

const AGE_65_EXEMPTION = 'la-rs-47-44-1-retirement-exemption';

const PUBLIC_SOURCE_UNKNOWN: StateTaxWarning = {
  code: 'la-44-2-unknown-public',
  ruleId: 'la-rs-47-44-2-social-security-federal-retirement',
  message:
    'Louisiana §47:44.2 exclusion withheld: unknown public source is not treated as federal civil-service or railroad.',
  missingFacts: ['sourceKind'],
};

const AGE_UNKNOWN: StateTaxWarning = {
  code: 'la-retirement-age-unknown',
  ruleId: AGE_65_EXEMPTION,
  message: 'Louisiana age-65 exemption requires known recipient age.',
  missingFacts: ['recipientAgeYears'],
};

const SOURCE_UNKNOWN: StateTaxWarning = {
  code: 'la-44-1-unknown-source',
  ruleId: AGE_65_EXEMPTION,
  message: 'Louisiana age-65 retirement exemption withheld for unknown source identity.',
  missingFacts: ['sourceKind'],
};
