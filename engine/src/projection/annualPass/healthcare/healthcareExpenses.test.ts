/*
 * Runs the annual health cost calculation for one person in 2026 and checks when Medicare begins,
 * which year's income sets the surcharge, and which premiums and support codes marketplace
 * contracts lead to. `costsOf` builds the plan, opens the state, the run and the year from it in
 * that order, and supplies incomes from a table by year.
 */
import { expect, test } from 'vitest';
import { taxCalculatorFor } from '../../../tax/taxCalculator.ts';
import { openRunState } from '../../simulate/openRunState.ts';
import { openYearFacts } from '../../simulate/openYearFacts.ts';
import { createRunFacts } from '../../simulate/runFacts.ts';
import { ANN, householdPlan } from '../../simulate/testing/projected.ts';
import { createAnnualLogicalBalanceLedger } from '../ledger/logicalBalanceLedger.ts';
import { annualHealthcareExpenses, type MagiReading } from './healthcareExpenses.ts';

const assertions = {
  coverageEligibility: 'supported',
  form8814: 'notApplicable',
  specialAllocation: 'notApplicable',
  marriedFilingSeparatelyException: 'notApplicable',
  selfEmployedHealthInsuranceDeduction: 'notApplicable',
  otherMaterialFacts: 'none',
};
/**
 * States no premiums of its own, so they are derived from the plan's premium field.
 */
const CONTRACT = {
  year: 2026,
  premiumBasis: 'premiumField',
  taxExemptInterest: { state: 'notApplicable', amount: null },
  foreignExclusionAddback: { state: 'notApplicable', amount: null },
  assertions,
};
const PREMIUMS = { pre65MonthlyPremiumPerPerson: 1_000, medicareExtrasMonthlyPerPerson: 100 };

/** The health costs in 2026 for somebody born on `dob`. `magi` contains incomes by year. */
function costsOf(dob: string, healthcare: object = {}, magi: Record<number, number> = {}) {
  // `healthcare` is spread last, so that a test can override the premiums and the switched-off
  // credit.
  const plan = householdPlan({
    household: { people: [{ ...ANN, dob }] },
    expenses: { healthcare: { applyAcaCredit: false, ...PREMIUMS, ...healthcare } },
  });
  const state = openRunState(plan, 2026);
  const options = { startYear: 2026, taxCalculator: taxCalculatorFor(plan) };
  const run = createRunFacts(plan, options, createAnnualLogicalBalanceLedger(state.balances));
  return annualHealthcareExpenses({
    ...openYearFacts(run, state, 2026),
    taxExemptInterest: 0,
    // A year that is not in the table has an income of 0, so tests that pass no incomes see no
    // surcharge.
    resolveMagiFor: (year): MagiReading => ({ magi: magi[year] ?? 0, source: 'projected', year }),
  });
}

// At 65 the months before the birth month are marketplace months: July leaves six of each kind,
// January leaves twelve of Medicare. Somebody born in 1962 is only 64 and pays 12 times 1,000.
test('Medicare begins in the month of the 65th birthday', () => {
  const july = costsOf('1961-07-15');
  expect(july.healthcare).toBeCloseTo(6 * 1_000 + 6 * (202.9 + 100), 6);
  expect(july.healthcareExcludingMarketplacePremium).toBeCloseTo(6 * 302.9, 6);
  expect(costsOf('1961-01-15').healthcare).toBeCloseTo(12 * 302.9, 6);
  expect(costsOf('1962-01-15').healthcare).toBe(12_000);
});

test('a high income two years ago makes Medicare dearer', () => {
  // The 2025 income of 0 would cause no surcharge, so tier 1 shows that 2024 is the year that
  // counts.
  const costs = costsOf('1955-01-01', {}, { 2024: 120_000, 2025: 0 });
  expect(costs.medicare).toMatchObject({ irmaaTier: 1, lookback: { year: 2024 } });
  // A month costs 284.10 for Part B and 14.50 for Part D, instead of 202.90.
  expect(costs.medicare.irmaaSurcharge).toBeCloseTo(12 * (81.2 + 14.5), 6);
  expect(costs.medicare.nextTierThreshold).toBe(137_000);
});

// Last year replaces 2024 only if its income is strictly lower, so equal incomes of 120,000 stay
// with 2024.
test.each([
  [0, 2025],
  [150_000, 2024],
  [120_000, 2024],
])('after the end of work, last year counts where it was poorer (%d)', (lastYear, usedYear) => {
  const ssa44 = { survivorYears: false, retirementYears: true };
  // At 61 she has no Medicare and no surcharge, but the chosen income year is reported all the
  // same.
  const magi = { 2024: 120_000, 2025: lastYear };
  // Ann retires at 60, in 2025.
  expect(costsOf('1965-01-01', { ssa44 }, magi).medicare.lookback.year).toBe(usedYear);
});

// The gross premium is 12 times 1,000 in each case. Two contracts for the year do not add up to
// 24,000, because the dearer one is taken for each month.
test.each([
  ['no contract', [], ['missing-year-contract'], 12_000],
  ['one', [CONTRACT], [], 12_000],
  [
    'two',
    [CONTRACT, { ...CONTRACT, taxExemptInterest: { state: 'unknown', amount: null } }],
    ['duplicate-year-contract'],
    12_000,
  ],
  [
    'one without an answer',
    [{ ...CONTRACT, foreignExclusionAddback: { state: 'unknown', amount: null } }],
    ['foreign-exclusion-addback-unknown'],
    12_000,
  ],
])('with %s a credit year has the codes', (_, acaYears, codes, gross) => {
  // Somebody born in 1970 has twelve marketplace months and no Medicare, so the enrollment premium
  // is the entire cost.
  const costs = costsOf('1970-01-01', { applyAcaCredit: true, acaYears });
  expect(costs.acaInitialSupportCodes).toEqual(codes);
  expect(costs.acaGrossEnrollmentPremium).toBe(gross);
  expect(costs.healthcare).toBe(gross);
  expect(costs.healthcareExcludingAcaEnrollment).toBe(0);
});

test('a contract about strangers is not supported', () => {
  const premiums = Array.from({ length: 12 }, () => 700);
  // Kim does not belong to the household. Only the premiums of members known to have died are set
  // to zero, so Kim's 12 times 700 remain and keep the year active; without premiums there would
  // be no codes at all.
  const stated = {
    ...CONTRACT,
    premiumBasis: 'stated',
    fplRegion: 'contiguous',
    taxFamilyMembers: [
      { personId: 'kim', relationship: 'primary', requiredToFile: 'required', magi: 0 },
    ],
    coveredMembers: [
      {
        personId: 'kim',
        enrollmentPremiumByMonth: premiums,
        slcspBenchmarkPremiumByMonth: premiums,
      },
    ],
  };
  const codes = costsOf('1961-07-15', { applyAcaCredit: true, acaYears: [stated] });
  expect(codes.acaInitialSupportCodes).toEqual([
    'tax-family-structure-unsupported',
    'tax-family-member-unknown',
  ]);
});
