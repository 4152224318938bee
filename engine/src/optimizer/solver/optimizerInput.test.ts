/*
 * Checks what the optimizer is told about a plan. Small household plans are projected from 2026
 * and the resulting input is compared with figures that can be worked out by hand: balances,
 * growth, tax rates, required distributions, movements and the income limit of the marketplace
 * credit. Most tests look at the first year through `firstYear`, and the last one goes on to the
 * text of the model.
 */
import { expect, test } from 'vitest';
import { part, sampleWithdrawal } from '../../actions/testing/sampleRequests.ts';
import { ANN, householdPlan } from '../../projection/simulate/testing/projected.ts';
import { RETIRED_HOUSEHOLDS } from '../../projection/testing/retiredHouseholds.ts';
import { taxCalculatorFor } from '../../tax/taxCalculator.ts';
import type { OptimizerYear } from '../types/input.ts';
import { buildOptimizerModel } from './conversionModel.ts';
import { buildOptimizerInput } from './optimizerInput.ts';

/**
 * The tax calculator is made from the same plan that is projected, so the two agree on the
 * household.
 */
const inputOf = (sections: Record<string, object>) => {
  const plan = householdPlan(sections);
  return buildOptimizerInput(plan, { startYear: 2026, taxCalculator: taxCalculatorFor(plan) });
};

/**
 * Throws on a plan without years, so the tests can use the year without checking for undefined.
 */
const firstYear = (sections: Record<string, object>): OptimizerYear => {
  const [year] = inputOf(sections).years;
  if (year === undefined) throw new Error('the plan has no year');
  return year;
};

const ira = {
  id: 'ira',
  type: 'traditional',
  kind: 'ira',
  balance: 400_000,
  annualContribution: 0,
};
/**
 * Incomplete by intent: a test that uses it adds a balance and a cost basis.
 */
const brokerage = { id: 'brokerage', type: 'taxable', annualContribution: 0 };

test('accounts that are taxed alike are one balance, which grows as they do together', () => {
  const input = inputOf({
    accounts: [
      ira,
      { ...brokerage, balance: 100_000, costBasis: 70_000 },
      {
        ...brokerage,
        id: 'shares',
        type: 'equityComp',
        balance: 50_000,
        costBasis: 20_000,
        vestingMode: 'final',
        vestDate: null,
      },
      { id: 'roth', type: 'roth', kind: 'ira', balance: 30_000, annualContribution: 0 },
      { id: 'cash', type: 'cash', balance: 20_000, annualContribution: 0, annualReturnPct: 6 },
      { id: 'home', type: 'property', value: 1, plannedSaleYear: null, expectedNetProceeds: null },
    ],
  });
  // Roth and cash make up the other 50,000. The brokerage account and the shares make 150,000 with
  // a basis of 70,000 + 20,000, hence 0.6. The home is in none of the balances.
  expect(input).toMatchObject({
    openingTrad: 400_000,
    openingInheritedTrad: 0,
    openingOther: 50_000,
    openingTaxable: 150_000,
    taxableBasisRatio: 0.6,
    ltcgRate: 0.15,
  });
  // Cash alone brings a return here: 20,000 × 6 % is 1,200, which is 0.002 of the 600,000 in all
  // accounts.
  expect(input.years[0]?.growth).toBeCloseTo(0.002, 12);
});

test.each<[string, object, object, object]>([
  ['a flat rate', { state: 'RI' }, { stateEffectiveTaxPct: 4 }, { stateRate: 0.05 }],
  ['no state tax', { state: 'TX' }, {}, { stateRate: 0.01 }],
])('%s needs no state brackets', (_, household, assumptions, expected) => {
  // The local 1 % applies in both cases. It is added to the flat 4 % for 0.05 and stands alone for
  // 0.01.
  const year = firstYear({ household, assumptions: { localIncomeTaxPct: 1, ...assumptions } });
  expect(year).toMatchObject(expected);
  expect(year.stateBrackets).toBeUndefined();
});

test('a state deducts only what it grants beyond the federal deduction', () => {
  const young = { state: 'RI', people: [{ ...ANN, dob: '1970-05-10' }] };
  // The younger person has a first segment at rate 0, as wide as the part of the state's deduction
  // that exceeds the federal one.
  const [free, taxed] = firstYear({ household: young }).stateBrackets ?? [];
  expect(free?.rate).toBe(0);
  expect(free?.width).toBeLessThan(1_000);
  expect(taxed?.rate).toBeCloseTo(0.0375, 12);
  // From 65 on the federal deduction is larger and leaves no such excess, so the list begins with
  // the segment that came second above.
  const older = { state: 'RI', people: [{ ...ANN, dob: '1950-05-10' }] };
  expect(firstYear({ household: older }).stateBrackets?.[0]).toEqual(taxed);
});

test('a required distribution is told by its divisor', () => {
  // Born in 1950, Ann reaches 76 in the projected year, which gives a distribution to derive the
  // divisor from.
  const people = [{ ...ANN, dob: '1950-05-10' }];
  // Uniform Lifetime Table, age 76.
  expect(firstYear({ household: { people }, accounts: [ira] }).rmdDivisor).toBeCloseTo(23.7, 6);
  // With Ann's usual birth date nothing is required yet, and null says so.
  expect(firstYear({ accounts: [ira] }).rmdDivisor).toBeNull();
});

test('what named actions move is told by kind of balance', () => {
  const retirementActions = [
    sampleWithdrawal({ requestedAmount: 150, allocations: [part('a', 'cash', 150)] }),
  ];
  const cash = { id: 'cash', type: 'cash', balance: 9_000, annualContribution: 0 };
  const year = firstYear({ accounts: [cash], strategies: { retirementActions } });
  // A request of 150 shows up as 1.5, since actions count in hundredths of the unit used for
  // movements. The cash leaves the other bucket and the same sum arrives as proceeds.
  expect(year.committedActionMovement).toMatchObject({ trad: 0, other: -1.5, proceeds: 1.5 });
  // With no strategy moving money, the year has no entry at all, not one filled with zeros.
  expect(year.exogenousStrategyMovement).toBeUndefined();
});

test('income may rise to the end of the marketplace credit', () => {
  const healthcare = {
    pre65MonthlyPremiumPerPerson: 900,
    medicareExtrasMonthlyPerPerson: 0,
    applyAcaCredit: true,
    acaYears: [
      {
        year: 2026,
        premiumBasis: 'premiumField',
        taxExemptInterest: { state: 'notApplicable', amount: null },
        foreignExclusionAddback: { state: 'notApplicable', amount: null },
        assertions: {
          coverageEligibility: 'supported',
          form8814: 'notApplicable',
          specialAllocation: 'notApplicable',
          marriedFilingSeparatelyException: 'notApplicable',
          selfEmployedHealthInsuranceDeduction: 'notApplicable',
          otherMaterialFacts: 'none',
        },
      },
    ],
  };
  // Rent gives the household an income of its own that stays below the limit, so that the credit
  // is kept and there is room left.
  const work = {
    type: 'recurring',
    id: 'rent',
    label: 'Rent',
    annualAmount: 25_000,
    startYear: null,
    endYear: null,
    inflationAdjusted: false,
    taxTreatment: 'ordinary',
  };
  // Ann is 62 in 2026, too young for Medicare. A third of each brokerage withdrawal is gain, so
  // the limit comes out right only if those gains are counted along with the rent and the
  // remaining room.
  const { years } = inputOf({
    household: { people: [{ ...ANN, dob: '1964-05-10' }] },
    accounts: [{ ...brokerage, balance: 300_000, costBasis: 200_000 }],
    incomes: [work],
    expenses: { baseAnnual: 40_000, healthcare },
  });
  // Four times the poverty line of 2025 for one person, 15,650.
  expect(years[0]?.acaMagiMax).toBeCloseTo(62_600, 2);
  // The plan has no marketplace contract for the next year.
  expect(years[1]?.acaMagiMax).toBeUndefined();
});

test('the same plan gives the same model, to the byte', () => {
  const modelText = () => {
    // Each call gets its own copy of the plan and its own calculator, so equal texts cannot come
    // from a shared object.
    const plan = structuredClone(RETIRED_HOUSEHOLDS.couple);
    const options = { startYear: 2026, taxCalculator: taxCalculatorFor(plan) };
    return buildOptimizerModel(buildOptimizerInput(plan, options)).lp;
  };
  expect(modelText()).toBe(modelText());
});
