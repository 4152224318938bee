/*
 * Checks the evidence records about IRAs and deducted contributions, first a set that is accepted,
 * then one that breaks nearly every rule at once, then the age threshold of donors. Small builders
 * fill in the members that a case does not vary, and one helper puts the records into the sample
 * plan and shortens the paths of the issues. The lists are compared whole, so they also fix the
 * order of the checks.
 */
import { expect, it } from 'vitest';
import type { JsonRecord } from '../../foundation/jsonValues.ts';
import { issuesOf } from '../testing/changedPlan.ts';

const provenance = { source: 'manual' };
/**
 * The evidence id comes first in all three builders, because its uniqueness is tested across the
 * three lists.
 */
const ira = (evidenceId: string, sourceAccountId: string, subtype = 'traditional') => ({
  evidenceId,
  provenance,
  sourceAccountId,
  subtype,
});
const activity = (evidenceId: string, sourceAccountId: string, actionTaxYear = 2026) => ({
  evidenceId,
  provenance,
  sourceAccountId,
  actionTaxYear,
  planYearEndDate: `${actionTaxYear}-12-31`,
  employerContributionMadeForPlanYear: true,
});
const contribution = (evidenceId: string, donorPersonId: string, taxYear: number) => ({
  evidenceId,
  provenance,
  donorPersonId,
  taxYear,
  amountCents: 100,
});
/**
 * Lists that a case leaves out are empty. The common prefix is cut from the paths, and any issue
 * from elsewhere in the plan would still show up with its own path.
 */
const issuesOfFacts = (facts: JsonRecord, changes: JsonRecord = {}) =>
  issuesOf({
    ...changes,
    retirementActionEligibilityFacts: {
      iraClassifications: [],
      sepSimpleActivities: [],
      deductibleIraContributions: [],
      ...facts,
    },
  }).map((issue) => issue.replace('retirementActionEligibilityFacts.', ''));

// The same account has activities in 2026 and 2027, and the same donor has contributions for 2034
// and 2035. Only the pair with the year must be unique.
it('takes evidence that is unique and about an own IRA', () => {
  const facts = {
    iraClassifications: [ira('1', 'ira', 'sep')],
    sepSimpleActivities: [activity('2', 'ira'), activity('3', 'ira', 2027)],
    deductibleIraContributions: [contribution('4', 'ann', 2034), contribution('5', 'ann', 2035)],
  };
  expect(issuesOfFacts(facts)).toEqual([]);
});

it('refuses every row of what is told twice, and what is told of other accounts', () => {
  // Evidence id 1 occurs in all three lists and 7 twice in one. The account `ira` is classified
  // twice, so its two activities fail for having two classifications, while the one on `roth`
  // fails for being classified as `traditional`.
  const facts = {
    iraClassifications: [
      ira('1', 'ira', 'sep'),
      ira('2', 'ira', 'simple'),
      ira('3', 'roth'),
      ira('4', 'nowhere'),
    ],
    sepSimpleActivities: [activity('5', 'ira'), activity('1', 'ira'), activity('6', 'roth', 2027)],
    deductibleIraContributions: [
      contribution('1', 'ann', 2040),
      contribution('7', 'ann', 2040),
      contribution('7', 'eve', 2040),
    ],
  };
  // The issues come check by check, not record by record, and every row of a repeated key is
  // listed, including the first.
  expect(issuesOfFacts(facts)).toEqual([
    'iraClassifications.0.evidenceId: duplicate eligibility evidence id "1"',
    'sepSimpleActivities.1.evidenceId: duplicate eligibility evidence id "1"',
    'deductibleIraContributions.0.evidenceId: duplicate eligibility evidence id "1"',
    'deductibleIraContributions.1.evidenceId: duplicate eligibility evidence id "7"',
    'deductibleIraContributions.2.evidenceId: duplicate eligibility evidence id "7"',
    'iraClassifications.0.sourceAccountId: duplicate IRA classification source "ira"',
    'iraClassifications.1.sourceAccountId: duplicate IRA classification source "ira"',
    'iraClassifications.2.sourceAccountId: IRA classification requires an owned non-inherited traditional IRA',
    'iraClassifications.3.sourceAccountId: IRA classification source "nowhere" must resolve uniquely',
    'sepSimpleActivities.0.sourceAccountId: duplicate SEP/SIMPLE activity source and action tax year',
    'sepSimpleActivities.1.sourceAccountId: duplicate SEP/SIMPLE activity source and action tax year',
    'sepSimpleActivities.0.sourceAccountId: SEP/SIMPLE activity requires exactly one SEP or SIMPLE classification',
    'sepSimpleActivities.1.sourceAccountId: SEP/SIMPLE activity requires exactly one SEP or SIMPLE classification',
    'sepSimpleActivities.2.sourceAccountId: SEP/SIMPLE activity requires exactly one SEP or SIMPLE classification',
    'deductibleIraContributions.0.donorPersonId: duplicate deductible IRA contribution donor and tax year',
    'deductibleIraContributions.1.donorPersonId: duplicate deductible IRA contribution donor and tax year',
    'deductibleIraContributions.2.donorPersonId: deductible IRA contribution donor "eve" must resolve uniquely',
  ]);
});

// 70½ years after 1955-08-31 falls in February 2026, which has no 31st, and the year must still
// come out as 2026. Half a year after the 70th birthday of someone born on 1955-06-30 is still in
// 2025. The last date does not exist, so no year is late enough.
it.each([
  ['1955-08-31', 2025, false],
  ['1955-08-31', 2026, true],
  ['1955-06-30', 2025, true],
  ['1955-02-30', 2040, false],
])('who was born on %s may deduct a contribution of %i: %s', (dob, taxYear, allowed) => {
  const facts = { deductibleIraContributions: [contribution('1', 'ann', taxYear)] };
  expect(issuesOfFacts(facts, { household: { people: { ann: { dob } } } })).toEqual(
    allowed
      ? []
      : [
          'deductibleIraContributions.0.taxYear: deductible IRA contribution tax year precedes the donor age-70½ threshold year',
        ],
  );
});
