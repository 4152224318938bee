/*
 * Tests the checks on annual filing source records: the plan and owner they name, the accounts
 * they cover, and the uniqueness of their year and identifiers. `filingSource` builds a complete
 * valid record, and a case changes one or two members of it or adds accounts to the plan. Expected
 * issues are written from the row number on, and the test puts the common path before them.
 */
import { expect, it } from 'vitest';
import type { JsonRecord } from '../../foundation/jsonValues.ts';
import { issuesOf } from '../testing/changedPlan.ts';

/** The filed return of one owner and year. Its ids begin with the given letter. */
function filingSource(letter: string, ownerPersonId: string, taxYear: number) {
  // The record for 2024 gets 2025-04-15, which serves as the date of filing, of the completed
  // contribution window and of the deadline itself.
  const deadline = `${taxYear + 1}-04-15`;
  // The letter keeps the identifiers of two records apart: 'a evidence' and 'b evidence' do not
  // clash, so records built with different letters raise no issue about identifiers by accident.
  return {
    predicate: 'completePlanOwnedNonRothIraAnnualFilingSourceRecord',
    planId: 'plan',
    ownerPersonId,
    taxYear,
    evidenceScope: 'realWorldTaxRecordNotProjection',
    sourceRecordId: `${letter} record`,
    sourceEvidenceId: `${letter} evidence`,
    authority: {
      acquisition: 'manual',
      recordKind: 'filedForm8606',
      sourceId: `${letter} form`,
      finalizedDate: deadline,
    },
    reviewedSourceAccountIds: ['ira'],
    openingBasis: {
      asOfDate: `${taxYear}-01-01`,
      openingBasisAmount: 0,
      sourceEvidenceId: `${letter} basis`,
    },
    rolloverFacts: {
      inventoryStatus: 'completeIncludingExplicitEmpty',
      outstandingRolloverAmount: 0,
      rolloverRepaymentAdjustmentAmount: 0,
      sourceEvidenceId: `${letter} rollovers`,
    },
    nondeductibleContributionFacts: {
      inYearInventoryStatus: 'completeExplicitEmpty',
      inYearContributions: [],
      postYearWindowStatus: 'completeThroughOrdinaryDeadline',
      completedThroughDate: deadline,
      deadlineAuthority: {
        authoritySourceId: `${letter} deadline`,
        designatedTaxYear: taxYear,
        deadlineStatus: 'authoritativeFederalDeadlineEstablished',
        deadlineKind: 'ordinaryFederalFilingDeadlineExcludingDisasterRelief',
        calendarAdjustmentStatus: 'weekendAndDistrictOfColumbiaHolidayAdjustmentApplied',
        disasterReliefContributionStatus: 'noPostOrdinaryDeadlineContributionClaimed',
        deadlineDate: deadline,
      },
      contributions: [],
    },
  };
}

/**
 * Same owner but different years, so the two records do not count as duplicates and can stand side
 * by side.
 */
const a = filingSource('a', 'ann', 2024);
const b = filingSource('b', 'ann', 2023);
/**
 * As an account of Ann it joins the pool that her record must cover. The same account under Ben's
 * name must not.
 */
const secondIra = {
  name: 'Second',
  ownerPersonId: 'ann',
  annualReturnPct: null,
  type: 'traditional',
  kind: 'ira',
  balance: 0,
  annualContribution: 0,
};
/**
 * Without the row number, which the cases put in front.
 */
const OTHER_POOL =
  'reviewedSourceAccountIds: annual filing source must review the exact current owner-wide IRA pool';

// The fourth member adds accounts to the sample. A stranger has no IRAs, so besides the unknown
// owner the pool is refused as well. In the last case 'savings' is refused after a single use,
// because the plan itself has that id, while 'a evidence' is refused at both places that use it.
it.each<[what: string, records: JsonRecord[], issues: string[], accounts?: JsonRecord]>([
  ['of two years', [a, b], []],
  [
    'of another plan',
    [{ ...a, planId: 'another' }],
    ['0.planId: annual filing source record must bind the containing Plan id'],
  ],
  [
    'of a stranger',
    [filingSource('a', 'eve', 2024)],
    [
      '0.ownerPersonId: annual filing source owner must resolve uniquely in the Plan',
      `0.${OTHER_POOL}`,
    ],
  ],
  ['of another account', [{ ...a, reviewedSourceAccountIds: ['roth'] }], [`0.${OTHER_POOL}`]],
  ['without one of the IRAs', [a], [`0.${OTHER_POOL}`], { second: secondIra }],
  [
    'of all the IRAs, in any order',
    [{ ...a, reviewedSourceAccountIds: ['second', 'ira'] }],
    [],
    { second: secondIra, 'Ben’s': { ...secondIra, ownerPersonId: 'ben' } },
  ],
  [
    'of the same year',
    [a, filingSource('b', 'ann', 2024)],
    [
      '0: duplicate annual filing source Plan, owner, and tax year',
      '1: duplicate annual filing source Plan, owner, and tax year',
    ],
  ],
  [
    'with ids that are taken',
    [
      { ...a, sourceRecordId: 'savings' },
      { ...b, sourceEvidenceId: 'a evidence' },
    ],
    [
      '0.sourceRecordId: annual filing source identifier "savings" collides with the Plan identity namespace',
      '0.sourceEvidenceId: duplicate annual filing source identifier "a evidence"',
      '1.sourceEvidenceId: duplicate annual filing source identifier "a evidence"',
    ],
  ],
])('filing sources %s', (_what, records, issues, accounts = {}) => {
  // Serves both as the key of the records and as part of the expected path, so the two cannot
  // drift apart. An issue that begins with '0:' belongs to the whole record, one with '0.planId:'
  // to a member.
  const list = 'ownedNonRothIraAnnualFilingSourceRecords';
  expect(issuesOf({ accounts, retirementActionAnnualTaxFacts: { [list]: records } })).toEqual(
    issues.map((issue) => `retirementActionAnnualTaxFacts.${list}.${issue}`),
  );
});
