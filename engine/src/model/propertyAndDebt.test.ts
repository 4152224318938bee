/*
 * Checks that rows for a property and a debt pass through `accountSchema` whole, and which lines
 * of a reverse mortgage it refuses. The fixtures build on each other: the provenance goes into the
 * validated line, and that line into the property. Most refusal tests spread one of the lines and
 * change a member.
 */
import { describe, expect, it, test } from 'vitest';
import { accountSchema } from './accounts.ts';

const common = { id: 'a', name: 'Row', ownerPersonId: null, annualReturnPct: null };
const provenance = { source: 'Lender', asOf: '2026-03-01' };
const quotedLine = { openYear: 2026, growthRatePct: 7, drawPolicy: 'lastResort' };
const validatedLine = {
  openYear: 2026,
  principalLimitPct: 40,
  growthRatePct: 7,
  upfrontCostPct: 2,
  drawPolicy: 'coordinated',
  calculationMode: 'hudValidated',
  hudTransactionKind: 'ordinaryOrigination',
  caseAssignmentDate: '2026-02-01',
  closingDate: '2026-03-01',
  outstandingBalanceAtMipAssessmentByMonth: [
    { assessmentDate: '2026-04-01', outstandingBalanceBeforeMip: 12_000, provenance },
  ],
  mipAssessmentLedgerEvidence: {
    completeThroughDate: '2026-12-31',
    noUnrepresentedTransactionsAfterLastAssessment: true,
    provenance,
  },
  firstMipPeriodConvention: 'fullCalendarMonths',
  appraisedValue: 600_000,
  verifiedPrincipalLimitFactorPct: 39.5,
  principalLimitFactorProvenance: { ...provenance, kind: 'quoted' },
  otherClosingCosts: 3000,
  closingDayBorrowerAdvance: 0,
  closingDayBorrowerAdvanceTreatment: 'unknown',
};
/**
 * Fills in every optional member, so one that the schema stopped declaring would be missing from
 * the parsed row.
 */
const property = {
  ...common,
  type: 'property',
  value: 600_000,
  plannedSaleYear: 2040,
  expectedNetProceeds: null,
  costBasis: 200_000,
  sellingCostPct: 6,
  primaryResidence: true,
  depreciationRecapture: 10_000,
  propertyTaxAnnual: 6000,
  insuranceAnnual: 2000,
  hecm: validatedLine,
};
const debt = {
  ...common,
  type: 'debt',
  balance: 10_000,
  interestPct: 5,
  monthlyPayment: 1000,
  payoffYear: null,
};

test.each([property, debt])('all that a row can hold is kept, in its order: $type', (row) => {
  // Only the outer members are reversed; those of `hecm` go in as written.
  const shuffled = Object.fromEntries(Object.entries(row).reverse());
  // Compared as text, because `toEqual` ignores the order of members.
  expect(JSON.stringify(accountSchema.parse(shuffled))).toBe(JSON.stringify(row));
});

describe('a reverse mortgage', () => {
  // Undefined means accepted. The leading `hecm` is cut from each path.
  const refusedAt = (hecm: unknown) =>
    accountSchema
      .safeParse({ ...property, hecm })
      .error?.issues.map(({ path }) => path.slice(1).join('.'));

  it('needs no HUD facts while it rests on a quote', () => {
    expect(refusedAt(quotedLine)).toBeUndefined();
    expect(refusedAt({ ...quotedLine, calculationMode: 'legacyQuoteEstimate' })).toBeUndefined();
  });

  it('needs them all once it is priced from them', () => {
    // The list follows the order of the rule's own table of facts.
    expect(refusedAt({ ...quotedLine, calculationMode: 'hudValidated' })).toEqual([
      'caseAssignmentDate',
      'closingDate',
      'hudTransactionKind',
      'appraisedValue',
      'verifiedPrincipalLimitFactorPct',
      'principalLimitFactorProvenance',
    ]);
    // `unknown` is a declared value and passes the enum; the rule then treats it like a missing
    // fact.
    expect(refusedAt({ ...validatedLine, hudTransactionKind: 'unknown' })).toEqual([
      'hudTransactionKind',
    ]);
  });

  it('refuses evidence with members of its own', () => {
    const evidence = { ...validatedLine.mipAssessmentLedgerEvidence, note: '' };
    // The issue is reported at the object that holds the stray member, not at `note`.
    expect(refusedAt({ ...validatedLine, mipAssessmentLedgerEvidence: evidence })).toEqual([
      'mipAssessmentLedgerEvidence',
    ]);
  });
});
