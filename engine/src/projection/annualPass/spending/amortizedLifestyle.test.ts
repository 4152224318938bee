/*
 * Runs whole projections of a household that amortizes its savings, and checks that spending, tax
 * and savings add up. Both cases have a real return of 0 and no tilt, so a payment is the balance
 * divided by the years left and can be worked out by hand.
 */
import '../../../params/testing/lawKnownIn2026.ts';
import { expect, test } from 'vitest';
import { ANN, projected } from '../../simulate/testing/projected.ts';

const spendingPolicy = { mode: 'abw', abw: { returnSource: 'fixed', fixedRealReturnPct: 0 } };
const account = (id: string, type: string, balance: number, members = {}) => ({
  id,
  type,
  balance,
  annualContribution: 0,
  ...members,
});

/**
 * Somebody born in 1955 reaches 80 in 2035, which makes ten years from 2026 on, with both ends
 * counted.
 */
const longevity = { planningAge: 80, source: 'manual' };

test('a portfolio pays to the last year and no further, with lasting income on top of it', () => {
  const { years, depletionYear, endingInvestable } = projected(
    {
      household: { people: [{ ...ANN, dob: '1955-05-10', longevity }] },
      incomes: [
        {
          type: 'socialSecurity',
          id: 'benefit',
          personId: 'ann',
          piaMonthly: 1_000,
          earnings: null,
          claimAge: { years: 66, months: 2 },
        },
      ],
      accounts: [
        account('cash', 'cash', 100_000),
        account('ira', 'traditional', 100_000, { kind: 'ira' }),
      ],
      expenses: { spendingPolicy },
      strategies: { qcdAnnual: 1_000 },
    },
    { captureAnnualCashFlow: true },
  );
  expect(years).toHaveLength(10);
  expect(depletionYear).toBeNull();
  expect(endingInvestable).toBeCloseTo(0, 2);
  // Tax is added back because, without wages to pay it, it comes out of the lifestyle. The claim
  // age is the full retirement age for a birth in 1955, so the benefit is 12 times 1,000 with no
  // reduction.
  for (const { expenses, tax, cashFlow } of years) {
    // A tenth of the savings, plus the benefit, less Medicare and the gift to charity.
    expect(expenses.baseSpending + tax).toBeCloseTo(20_000 + 12_000 - 2_434.8 - 1_000, 2);
    expect(cashFlow?.reconciliation.diagnostics).toEqual([]);
  }
});

test('wages and the price of a house are saved', () => {
  const { years } = projected({
    household: { people: [{ ...ANN, dob: '1966-05-10', retirementAge: 61 }] },
    incomes: [
      { type: 'wages', id: 'job', personId: 'ann', annualGross: 80_000, endAge: null },
      {
        type: 'oneTime',
        id: 'house',
        label: 'House',
        year: 2026,
        amount: 300_000,
        inflationAdjusted: false,
        taxTreatment: 'none',
      },
    ],
    accounts: [account('cash', 'cash', 360_000)],
    expenses: { spendingPolicy },
  });
  // 36 payments, because the plan runs to the age of 95.
  expect(years[0]?.expenses.baseSpending).toBeCloseTo(10_000, 6);
  // Receipts of 80,000 and 300,000 pay for the spending of 10,000 and the tax first, and the rest
  // is saved.
  expect(years[0]?.surplusInvested).toBeCloseTo(370_000 - (years[0]?.tax ?? 0), 2);
});
