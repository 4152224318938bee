/*
 * Checks which pairings of state, amount and source kind a year's foreign income amounts may have,
 * and which source quality follows from them. The last test covers the rule that a year appears
 * only once.
 */
import { expect, it } from 'vitest';
import {
  annualFederalTaxFactsSchema,
  annualForeignIncomeAdjustmentSchema,
  broadSourceQuality,
  niitSourceQuality,
} from './annualFederalTaxFacts.ts';

const amount = (state: string, sum: number | null, sourceKind: string) => ({
  state,
  amount: sum,
  provenance: { sourceKind, acquisition: 'manual', sourceLabel: 'Binder 2' },
});
const unknown = amount('unknown', null, 'unresolvedSource');
const none = amount('notApplicable', null, 'userAttestation');
/**
 * The second amount defaults to a valid unknown one, so a test that passes only the first knows
 * which of the two was refused.
 */
const adjustment = (broad: object, niit: object = unknown, year = 2026) => ({
  year,
  foreignExclusionAddback: broad,
  niitSection911A1NetAddback: niit,
});

// A known 0 is a real amount and differs from `notApplicable`, which has null. The same workpaper
// or attestation is judged by its state as well as its kind.
it.each([
  [amount('known', 0, 'foreignExclusionAggregateWorkpaper'), none, 'documented', 'attested'],
  [
    amount('known', 1, 'planningEstimate'),
    amount('known', 1, 'form8960Line13AllocationWorksheet'),
    'estimated',
    'documented',
  ],
  [amount('notApplicable', null, 'taxProfessionalWorkpaper'), unknown, 'documented', 'unresolved'],
])('%j and %j are %s and %s', (broad, niit, broadQuality, niitQuality) => {
  const parsed = annualForeignIncomeAdjustmentSchema.parse(adjustment(broad, niit));
  expect(parsed).toEqual(adjustment(broad, niit));
  expect(broadSourceQuality(parsed.foreignExclusionAddback)).toBe(broadQuality);
  expect(niitSourceQuality(parsed.niitSection911A1NetAddback)).toBe(niitQuality);
});

// In order: a known amount without a number, a worksheet that only the NIIT amount accepts, an
// attestation for a known amount, and two numbers where null is required.
it.each([
  amount('known', null, 'planningEstimate'),
  amount('known', 1, 'form8960Line13AllocationWorksheet'),
  amount('known', 1, 'userAttestation'),
  amount('notApplicable', 0, 'userAttestation'),
  amount('unknown', 0, 'unresolvedSource'),
])('refuses a foreign exclusion of %j', (broad) => {
  expect(annualForeignIncomeAdjustmentSchema.safeParse(adjustment(broad)).success).toBe(false);
});

it('refuses every row of a year but the first', () => {
  const foreignIncomeAdjustments = [2026, 2025, 2026, 2026].map((year) =>
    adjustment(none, none, year),
  );
  const { error } = annualFederalTaxFactsSchema.safeParse({ foreignIncomeAdjustments });
  const message = 'duplicate annual federal-tax fact year 2026';
  // Matching an array also compares its length, so the rows at 0 and 1 must have no issue.
  expect(error?.issues).toMatchObject([
    { path: ['foreignIncomeAdjustments', 2, 'year'], message },
    { path: ['foreignIncomeAdjustments', 3, 'year'], message },
  ]);
});
