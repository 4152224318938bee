/*
 * Covers the opening of reverse mortgages and the pricing of a year's insurance from a ledger. The
 * first half runs one home through the opening function, with a lender's quote or with HUD's
 * figures, and checks the rows, warnings and refusals that come back. The second half starts from
 * a ledger that proves its year and spoils one fact at a time. Both halves lay their changes over
 * a shared base, so a case states just what differs.
 */
import { expect, test } from 'vitest';
import type { Account } from '../../../model/accounts.ts';
import { packForYear } from '../../../params/packForYear.ts';
import { priceHecmHudMipAssessmentYear } from './hecmInsurancePremium.ts';
import { type HecmOpeningYear, hecmLineOpeningsWithHudValidation } from './hecmOpening.ts';

type Facts = Readonly<Record<string, unknown>>;

const quote = { openYear: 2026, growthRatePct: 6, drawPolicy: 'lastResort' };
const provenance = { source: 'lender', asOf: '2026-01-01' };
const validated = {
  ...quote,
  calculationMode: 'hudValidated',
  hudTransactionKind: 'ordinaryOrigination',
  caseAssignmentDate: '2026-01-15',
  closingDate: '2026-03-01',
  appraisedValue: 1_500_000,
  verifiedPrincipalLimitFactorPct: 40,
  principalLimitFactorProvenance: { ...provenance, kind: 'hudTableVerified' },
};
/**
 * Opens the line for one home worth 600,000 in the plan's first year. The changes are spread last,
 * so they can replace any of these defaults.
 */
const open = (hecm: Facts, changes: Partial<HecmOpeningYear> = {}) =>
  hecmLineOpeningsWithHudValidation({
    accounts: [{ type: 'property', id: 'home', hecm }] as unknown as Account[],
    year: 2026,
    startYear: 2026,
    youngestAge: 70,
    propertyValues: new Map([['home', 600_000]]),
    hecmStates: new Map(),
    pack: packForYear(2026).pack,
    ...changes,
  });

// 40% of 600,000 gives the limit of 240,000, and 2% gives the first debt of 12,000.
test('a lender’s quote opens a line on the home’s value', () => {
  const { rows, warnings } = open({ ...quote, principalLimitPct: 40, upfrontCostPct: 2 });
  expect(rows).toEqual([
    {
      propertyAccountId: 'home',
      state: { principalLimit: 240_000, loanBalance: 12_000 },
      borrowerAdvanceCashReceipt: 0,
    },
  ]);
  expect(warnings).toEqual([]);
  // Without a quoted percentage the limit comes from the table for age 70. One percent of the
  // home's value is 6,000.
  const factorPct = packForYear(2026).pack.hecm.principalLimitFactorPctByAge[70] ?? 0;
  expect(open(quote).rows[0]?.state.principalLimit).toBeCloseTo(factorPct * 6_000, 6);
});

// A line opens in the later of its own year and the plan's first year, so 2020 opens in 2026 and
// 2027 has to wait. An open line is recognised by its key in the map, which is why an empty object
// will do. The sold home shows that the current value of 0 stops the opening even where the facts
// carry an appraisal.
test.each<[string, Facts, Partial<HecmOpeningYear>, number]>([
  ['dated before the plan', { openYear: 2020 }, {}, 1],
  ['dated later', { openYear: 2027 }, {}, 0],
  ['that is open', {}, { hecmStates: new Map([['home', {} as never]]) }, 0],
  ['on a home worth nothing', {}, { propertyValues: new Map() }, 0],
  [
    'by HUD’s figures on a home that was sold',
    validated,
    { propertyValues: new Map([['home', 0]]) },
    0,
  ],
  ['after all borrowers have died', {}, { youngestAge: null }, 0],
])('a line %s', (_, hecm, changes, opened) => {
  expect(open({ ...quote, ...hecm }, changes).rows).toHaveLength(opened);
});

// The age gives a warning, not a refusal: the line is still opened.
test('somebody of 61 is told that no lender would open it', () => {
  expect(open(quote, { youngestAge: 61 }).warnings).toHaveLength(1);
});

// The claim amount stops at 1,249,125 although the appraisal is 1,500,000. The limit is 40% of
// that, 499,650, and the first insurance premium of 24,982.50 is 2% of it. Adding 5,000 of costs
// and the advance of 10,000 makes a debt of 39,982.50, none of which counts as modeled debt.
test('HUD’s own figures cap the appraisal and make the first debt', () => {
  const advance = {
    closingDayBorrowerAdvance: 10_000,
    closingDayBorrowerAdvanceTreatment: 'disburseAtModeledClosing',
  };
  const { rows } = open({ ...validated, otherClosingCosts: 5_000, ...advance });
  expect(rows).toMatchObject([
    {
      borrowerAdvanceCashReceipt: 10_000,
      state: {
        maximumClaimAmount: 1_249_125,
        principalLimit: 499_650,
        initialMip: 24_982.5,
        loanBalance: 39_982.5,
        modeledDebt: 0,
        annualMipRate: 0.005,
      },
    },
  ]);
});

// Each case spoils the valid facts in one respect and expects the matching reason. The first
// closes one day before the case was assigned. The loan of 2025 still reaches the validation,
// because its opening year is moved up to the plan's first year.
test.each<[Facts, string]>([
  [
    { closingDate: '2026-01-14' },
    'valid chronological case and closing dates matching openYear are required.',
  ],
  [
    { openYear: 2025, closingDate: '2025-03-01', caseAssignmentDate: '2025-01-01' },
    'a pre-projection loan needs an observed opening debt and principal-limit ledger.',
  ],
  [
    { closingDayBorrowerAdvance: 1 },
    'the closing advance must be identified as already included in starting cash or a new modeled cash receipt.',
  ],
  [
    { caseAssignmentDate: '2025-12-01' },
    'unpublished or stand-in case-year MCA/MIP parameters for 2025.',
  ],
  [
    { principalLimitFactorProvenance: provenance },
    'verified transaction kind, appraisal, and verified PLF provenance are required.',
  ],
  [{ hudTransactionKind: 'refinance' }, 'unsupportedTransactionKind.'],
])('with %j no line is opened', (changes, reason) => {
  const { rows, refusals } = open({ ...validated, ...changes });
  expect(rows).toEqual([]);
  expect(refusals).toEqual([`HECM HUD-validated opening for home refused: ${reason}`]);
});

/**
 * Months are padded to two digits because the code under test compares dates as texts.
 */
const month = (number: number, day = '01') => `2026-${String(number).padStart(2, '0')}-${day}`;
/**
 * Ten rows, March to December, match a closing on March 1. The rows were observed on January 5,
 * after the last assessment and before the ledger's date of January 10.
 */
const ledgerOf2026 = {
  closingDate: month(3),
  firstMipPeriodConvention: 'fullCalendarMonths',
  mipAssessmentLedgerEvidence: {
    completeThroughDate: '2026-12-31',
    noUnrepresentedTransactionsAfterLastAssessment: true,
    provenance: { source: 'servicer', asOf: '2027-01-10' },
  },
  outstandingBalanceAtMipAssessmentByMonth: [3, 4, 5, 6, 7, 8, 9, 10, 11, 12].map((number) => ({
    assessmentDate: month(number, '28'),
    outstandingBalanceBeforeMip: 120_000,
    provenance: { source: 'servicer', asOf: '2027-01-05' },
  })),
};
const priced = (changes: Facts = {}, year = 2026) =>
  priceHecmHudMipAssessmentYear({ ...ledgerOf2026, ...changes } as never, year, 0.005);

// Each month costs 120,000 × 0.005 / 12 = 50, so ten months make 500. The ending balance adds just
// the last 50, since each row states its own balance.
test('a ledger that proves every month prices the year’s insurance', () => {
  expect(priced()).toEqual({
    status: 'complete',
    totalMipAccrued: 500,
    endingLoanBalance: 120_050,
  });
});

// The cases follow the order of the checks, and each passes those before its own. Dropping the
// first row leaves nine of ten months; reversing a copy keeps the count and breaks the order.
test.each<[Facts, number, RegExp]>([
  [{ closingDate: '2027-01-01' }, 2026, /^Closing date/],
  [{ closingDate: month(3, '02') }, 2026, /full-calendar-month/],
  [{}, 2027, /not verified complete/],
  [{ outstandingBalanceAtMipAssessmentByMonth: undefined }, 2026, /ledger is missing/],
  [
    {
      outstandingBalanceAtMipAssessmentByMonth:
        ledgerOf2026.outstandingBalanceAtMipAssessmentByMonth.slice(1),
    },
    2026,
    /every required monthly/,
  ],
  [
    {
      outstandingBalanceAtMipAssessmentByMonth:
        ledgerOf2026.outstandingBalanceAtMipAssessmentByMonth.toReversed(),
    },
    2026,
    /dates, order/,
  ],
])('%# is no proof of a year', (changes, year, reason) => {
  expect(priced(changes, year)).toEqual({
    status: 'timingEvidenceIncomplete',
    reason: expect.stringMatching(reason),
  });
});
