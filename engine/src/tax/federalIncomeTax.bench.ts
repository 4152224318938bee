/*
 * Defines benchmarks of the federal calculation with and without the headroom search, and of
 * federal and state tax combined. All of them draw from one rotating list of households, so that a
 * run covers different paths through the law and not a single repeated input.
 */
import { computeFederalTax, federalTaxFigures } from './federalIncomeTax.ts';
import { combineTaxCalculators, createFederalTaxCalculator } from './taxCalculator.ts';
import type { TaxInput } from './taxInput.ts';

const single: TaxInput = {
  year: 2031,
  filingStatus: 'single',
  ordinaryIncome: 62_000,
  capitalGains: 0,
  ssBenefits: 0,
  peopleAged65Plus: 0,
  inflationScale: 1.025 ** 5,
};
const couple: TaxInput = {
  ...single,
  filingStatus: 'marriedFilingJointly',
  ssBenefits: 58_000,
  peopleAged65Plus: 2,
};
/**
 * The spread reaches a deducted loss, taxable benefits, itemized deductions and incomes high
 * enough for phase-outs.
 */
const households: readonly TaxInput[] = [
  single,
  { ...single, ssBenefits: 31_000, peopleAged65Plus: 1, capitalGains: -3_000 },
  couple,
  { ...couple, ordinaryIncome: 24_000, capitalGains: 18_000, qualifiedDividends: 6_500 },
  {
    ...couple,
    ordinaryIncome: 310_000,
    taxableInterestIncome: 12_000,
    itemizedDeductions: {
      stateAndLocalTaxes: 31_000,
      mortgageInterest: 14_000,
      charitable: 20_000,
    },
  },
  { ...couple, ordinaryIncome: 900_000, capitalGains: 1_400_000, taxExemptInterest: 9_000 },
];

/**
 * Shared by all benches, so a bench starts at whichever household the one before it left off.
 */
let turn = 0;
function nextHousehold(): TaxInput {
  turn = (turn + 1) % households.length;
  return households[turn] ?? single;
}

/**
 * The state part is 5 % of a federal figure, and would be 0 if that figure were not in the
 * household facts.
 */
const federalAndFlatState = combineTaxCalculators(createFederalTaxCalculator(), {
  compute: ({ stateHouseholdFacts }) => (stateHouseholdFacts?.federalTaxableIncome ?? 0) * 0.05,
});

export const benches = {
  'federal tax over a spread of households, with headroom': () =>
    computeFederalTax(nextHousehold()),
  'federal tax over a spread of households, without headroom': () =>
    federalTaxFigures(nextHousehold()),
  'federal and a flat state tax of a funding candidate': () =>
    federalAndFlatState.compute(nextHousehold()),
};
