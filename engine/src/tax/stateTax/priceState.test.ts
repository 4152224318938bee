/*
 * Tests the whole path from a household's input to its state tax, using the record resolved for
 * the state and the input. A table of retired households checks income, taxable income, tax and
 * warnings together, so an error can be traced to the step where the figures first part. Two
 * further tests isolate the order of credits and local tax, and the threshold of a surtax.
 */
import { describe, expect, test } from 'vitest';
import { priceState } from './priceState.ts';
import { resolvedStateParams } from './resolvedStateParams.ts';
import type { StateTaxInput, StateTaxOptions } from './stateTaxTypes.ts';
import { coupleIn2026, distribution, singleIn2026 } from './testing/stateTaxYear.ts';

/**
 * Takes the same record for pricing that the input's state and year resolve to, so these tests
 * depend on the real parameters as well as on the code.
 */
function pricedIn(state: string, input: StateTaxInput, options: StateTaxOptions = {}) {
  const record = resolvedStateParams(state, input);
  // Fails with the state's code instead of letting an undefined record break somewhere inside the
  // pricing.
  if (record === undefined) throw new Error(`no record for ${state}`);
  return priceState(record, input, options);
}

interface RetiredHousehold {
  readonly input: StateTaxInput;
  readonly options?: StateTaxOptions;
  /**
   * Income under the state's rules before its deductions or exemptions, as opposed to
   * `taxableIncome`.
   */
  readonly stateIncome: number;
  readonly taxableIncome: number;
  readonly tax: number;
  /**
   * The expected warning codes. Left out, it means that none may appear and the result must be
   * complete.
   */
  readonly warnings?: readonly string[];
}

/** Each result is worked out by hand along the state's own form. */
const households: readonly [string, RetiredHousehold][] = [
  [
    'NC',
    {
      input: {
        ...coupleIn2026,
        ordinaryIncome: 100_000,
        usGovernmentInterest: 5_000,
        qualifiedDividends: 10_000,
        capitalGains: -3_000,
      },
      stateIncome: 102_000,
      taxableIncome: 76_500,
      tax: 3_052.35,
    },
  ],
  [
    'NY',
    {
      input: {
        ...singleIn2026,
        ordinaryIncome: 100_000,
        usGovernmentInterest: 5_000,
        peopleAged65Plus: 1,
      },
      options: {
        retirementDistributions: [
          distribution({ federallyIncludedAmount: 60_000 }),
          distribution({ sourceKind: 'stateLocalPublic', federallyIncludedAmount: 25_000 }),
        ],
      },
      stateIncome: 50_000,
      taxableIncome: 42_000,
      tax: 2_103.4,
    },
  ],
  [
    'NJ',
    {
      input: {
        ...coupleIn2026,
        ordinaryIncome: 115_000,
        usGovernmentInterest: 10_000,
        qualifiedDividends: 2_000,
        capitalGains: -3_000,
        realizedCapitalGainsBeforeCarryforward: 8_000,
        peopleAged65Plus: 2,
      },
      options: {
        hsaAccounts: [],
        retirementDistributions: [
          distribution({
            sourceKind: 'ordinaryPrivatePension',
            federallyIncludedAmount: 50_000,
            recipientAgeYears: 68,
          }),
          distribution({
            ownerPersonId: 'ben',
            sourceKind: 'stateLocalPublic',
            federallyIncludedAmount: 40_000,
            recipientAgeYears: 66,
          }),
        ],
      },
      stateIncome: 70_000,
      taxableIncome: 66_000,
      tax: 1_197,
    },
  ],
  [
    'IL',
    {
      input: {
        ...coupleIn2026,
        ordinaryIncome: 100_000,
        usGovernmentInterest: 4_000,
        capitalGains: 30_000,
        peopleAged65Plus: 2,
      },
      options: { retirementDistributions: [distribution({ federallyIncludedAmount: 80_000 })] },
      stateIncome: 46_000,
      taxableIncome: 38_150,
      tax: 1_888.425,
      warnings: ['il-exemption-counts-unknown'],
    },
  ],
  [
    'VA',
    {
      input: {
        ...coupleIn2026,
        ordinaryIncome: 80_000,
        ssBenefits: 20_000,
        peopleAged65Plus: 2,
        agesAlive: [68, 68],
      },
      options: {
        householdFacts: {
          federalAgi: 97_000,
          federalSeniorDeduction: 12_000,
          federallyIncludedSocialSecurity: 17_000,
        },
        retirementDistributions: [
          distribution({ sourceKind: 'ordinaryPrivatePension', federallyIncludedAmount: 80_000 }),
        ],
      },
      stateIncome: 61_000,
      taxableIncome: 40_040,
      tax: 2_044.8,
    },
  ],
];

// In the New Jersey case, 115,000 of income less 10,000 of federal interest plus 2,000 of
// dividends and 8,000 of realized gains is 115,000. Half of the 90,000 in pensions is excluded,
// which leaves 70,000, and exemptions of 4,000 lead to 66,000. The gain before the carryforward
// counts there, not the loss of 3,000.
describe('a retired household', () => {
  test.each(households)('in %s', (state, { input, options, stateIncome, ...expected }) => {
    const { result, income } = pricedIn(state, input, options);
    // Compared before the taxable income, so that a wrong subtraction shows up here and a wrong
    // deduction or exemption in the next check.
    expect(income.stateIncome).toBe(stateIncome);
    expect(result.taxableIncome).toBe(expected.taxableIncome);
    // Rates bring in binary fractions, so the tax is compared with a tolerance. For North
    // Carolina, 76,500 at 3.99 % is 3,052.35.
    expect(result.amount).toBeCloseTo(expected.tax, 6);
    expect(result.warnings.map(({ code }) => code)).toStrictEqual(expected.warnings ?? []);
    expect(result.status).toBe(expected.warnings === undefined ? 'complete' : 'incomplete');
  });
});

test('a credit may use up the state tax, never the local tax', () => {
  // The pension equals the whole ordinary income, so the credit has the entire state tax to work
  // against.
  const pension = distribution({
    sourceKind: 'ordinaryPrivatePension',
    federallyIncludedAmount: 7_000,
  });
  const { result } = pricedIn(
    'OR',
    { ...singleIn2026, ordinaryIncome: 7_000, peopleAged65Plus: 1 },
    {
      localRatePct: 2,
      retirementDistributions: [pension],
      householdFacts: {
        stateFilingStatus: 'single',
        oregonHouseholdIncome: 7_000,
        householdGrossSocialSecurity: 0,
        householdGrossRailroadBenefits: 0,
      },
    },
  );
  // With no taxable income, both taxes would be 0 and the checks below would prove nothing.
  expect(result.taxableIncome).toBeGreaterThan(0);
  // The total equals the local tax only if the credit stops at the state tax; an excess carried
  // over would make the total smaller.
  expect(result).toMatchObject({ stateTax: 0, totalTax: result.localTax, warnings: [] });
  expect(result.localTax).toBeCloseTo(result.taxableIncome * 0.02, 9);
});

test('Maryland adds a surtax on gains to the tax of a high income', () => {
  // Of this income, only the 100,000 of gains bears the surtax, and 2 % of it is the expected
  // 2,000.
  const input = { ...coupleIn2026, ordinaryIncome: 300_000, capitalGains: 100_000 };
  // Varies nothing but the federal AGI. The tax on the brackets is the same in both runs and
  // cancels out in the difference.
  const taxAt = (federalAgi: number) =>
    pricedIn('MD', input, { householdFacts: { federalAgi, federalSeniorDeduction: 0 } }).result
      .stateTax;
  // Md. Code, Tax-Gen. § 10-106.2: 2 % where federal AGI is above 350,000.
  expect(taxAt(350_001) - taxAt(350_000)).toBeCloseTo(2_000, 9);
});
