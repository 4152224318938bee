/*
 * Tests how calculators are combined: which members are called, what input they receive and how
 * their results add up. The expected federal amounts come from `computeFederalTax` itself, so the
 * tests check the wiring and not the tax law. `input` is what callers pass in, and `enriched` is
 * what members other than the built-in federal calculator should see.
 */
import { describe, expect, test, vi } from 'vitest';
import { deriveFederalEnrichment } from './federalEnrichment.ts';
import { computeFederalTax } from './federalIncomeTax.ts';
import {
  combineTaxCalculators,
  createFederalTaxCalculator,
  isUnmodifiedBuiltinFederalCalculator,
  type TaxCalculator,
  taxCalculatorFor,
} from './taxCalculator.ts';
import type { StateBasisPool, TaxComputation } from './taxComputation.ts';
import type { TaxInput } from './taxInput.ts';

/**
 * The `federalAgi` of 1 has to give way to the computed figure, while the Oregon income has to
 * survive.
 */
const stateHouseholdFacts = { oregonHouseholdIncome: 90_000, federalAgi: 1 };
/**
 * `satisfies` checks the members of `TaxInput` and still admits others, such as `state`.
 */
const input = {
  year: 2026,
  filingStatus: 'marriedFilingJointly',
  ordinaryIncome: 80_000,
  capitalGains: 12_000,
  ssBenefits: 40_000,
  peopleAged65Plus: 2,
  state: 'OR',
  stateHouseholdFacts,
  // If this member is present but undefined, the year's charitable gifts are uncertain.
  stateQcdEventFacts: undefined,
} satisfies TaxInput & Record<string, unknown>;
const federal = computeFederalTax(input);
const enriched = {
  ...input,
  stateHouseholdFacts: {
    oregonHouseholdIncome: 90_000,
    federalAgi: federal.agi,
    federalDeductionUsed: federal.deduction,
    federalTaxableIncome: federal.taxableIncome,
    federalSeniorDeduction: federal.seniorDeduction,
    federallyIncludedSocialSecurity: federal.taxableSocialSecurity,
  },
};

const pool = (accountId: string): StateBasisPool => ({
  state: 'CA',
  accountId,
  ownerPersonId: 'ann',
  status: 'incomplete',
});

function calculatorAnswering(computation: TaxComputation): TaxCalculator {
  // Both methods give the same amount whatever the input, so the sums below are easy to predict.
  return { compute: () => computation.amount, computeResult: () => computation };
}

test('the enriched input keeps all else, members without a value too', () => {
  const before = structuredClone(input);
  // `toStrictEqual` tells an undefined member from an absent one, so losing `stateQcdEventFacts`
  // would fail here.
  expect(deriveFederalEnrichment(input)).toStrictEqual({ federal, enriched });
  expect(input).toStrictEqual(before);
});

describe('a combination', () => {
  test('of the federal calculator alone is complete', () => {
    const member = createFederalTaxCalculator();
    // Makes sure that the combination takes the shortcut for the built-in calculator, which uses
    // the federal figures without calling the member.
    expect(isUnmodifiedBuiltinFederalCalculator(member)).toBe(true);
    const calculator = combineTaxCalculators(member);
    expect(calculator.compute(input)).toBe(federal.totalTax);
    expect(calculator.computeResult?.(input)).toStrictEqual({
      amount: federal.totalTax,
      status: 'complete',
      issues: [],
    });
  });

  test('of none is a complete zero', () => {
    const calculator = combineTaxCalculators();
    expect(calculator.compute(input)).toBe(0);
    expect(calculator.computeResult?.(input)).toStrictEqual({
      amount: 0,
      status: 'complete',
      issues: [],
    });
  });

  test('gathers issues and basis pools in the order of its members', () => {
    const issues = [
      { code: 'first', message: 'First.' },
      { code: 'second', message: 'Second.' },
    ];
    // The last member has no `computeResult`, so its 30 counts as complete and without issues.
    const calculator = combineTaxCalculators(
      createFederalTaxCalculator(),
      calculatorAnswering({
        amount: 1_000,
        status: 'incomplete',
        issues,
        hsaBasisPools: [pool('hsa-1')],
        njIraBasisPools: [],
      }),
      calculatorAnswering({
        amount: 200,
        status: 'complete',
        issues: [],
        hsaBasisPools: [pool('hsa-2'), pool('hsa-3')],
      }),
      { compute: () => 30 },
    );
    // The 1,230 are 1,000 + 200 + 30. One incomplete member makes the whole incomplete.
    // `njIraBasisPools` has to be absent, because a kind without pools is left out instead of
    // given as an empty list.
    expect(calculator.computeResult?.(input)).toStrictEqual({
      amount: federal.totalTax + 1_230,
      status: 'incomplete',
      issues,
      hsaBasisPools: [pool('hsa-1'), pool('hsa-2'), pool('hsa-3')],
    });
  });

  // Each case breaks the recognition of the built-in calculator, which needs the very object that
  // was registered, its original `compute` and no `computeResult`. The first and third are new
  // objects, the second has another `compute`, and the fourth has both methods set.
  test.each<
    [string, (calculator: TaxCalculator, compute: TaxCalculator['compute']) => TaxCalculator]
  >([
    ['another calculator', (_, compute) => ({ compute })],
    [
      'a federal calculator with another compute',
      (calculator, compute) => Object.assign(calculator, { compute }),
    ],
    ['a wrapper of it', (calculator, compute) => ({ ...calculator, compute })],
    [
      'a federal calculator that was given a full result',
      (calculator, compute) =>
        Object.assign(calculator, {
          compute,
          // Goes through the spy, so that the expected number of calls is the same as in the cases
          // without this method.
          computeResult: (seen: TaxInput) => ({
            amount: compute(seen),
            status: 'complete',
            issues: [],
          }),
        }),
    ],
  ])('lets %s see every call, with the federal figures', (_, make) => {
    const compute = vi.fn((_seen: TaxInput) => 7);
    const member = make(createFederalTaxCalculator(), compute);
    const calculator = combineTaxCalculators(member);
    expect(isUnmodifiedBuiltinFederalCalculator(member)).toBe(false);
    expect(calculator.compute(input)).toBe(7);
    expect(calculator.computeResult?.(input).amount).toBe(7);
    // One call comes from `compute` and one from `computeResult`, which falls back on `compute`
    // where the member lacks a full result. Both have to carry the enriched input.
    expect(compute.mock.calls).toStrictEqual([[enriched], [enriched]]);
  });
});

test("a plan's calculator adds the state tax under the plan's own rates", () => {
  const calculator = taxCalculatorFor({
    assumptions: { stateEffectiveTaxPct: 5, localIncomeTaxPct: 1 },
  });
  // The plan's rates apply to ordinary income and gains, but not to the benefits.
  expect(calculator.compute(input)).toBe(federal.totalTax + 5_520);
});
