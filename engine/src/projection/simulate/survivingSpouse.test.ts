import { expect, test } from 'vitest';
import { sampleConversion, traditionalIraFacts } from '../../actions/testing/sampleRequests.ts';
import { createRng } from '../../foundation/rng.ts';
import { problemsOfYear } from '../testing/yearAudit.ts';
import type { ProjectionResult } from './simulatePlan.ts';
import { ANN, projected, yearOf } from './testing/projected.ts';

const account = (id: string, type: string, balance: number, members: object = {}) => ({
  id,
  type,
  balance,
  annualContribution: 0,
  ...members,
});
const ofBen = { kind: 'ira', ownerPersonId: 'ben' };
const cash = account('cash', 'cash', 500_000);

interface Couple extends Record<string, unknown> {
  readonly annBornIn: number;
  readonly benBornIn?: number;
  readonly accounts: readonly object[];
}

/** Ben dies in 2026. */
function widowed({ annBornIn, benBornIn = 1950, ...sections }: Couple): ProjectionResult {
  const people = [
    { ...ANN, dob: `${annBornIn}-03-01` },
    { ...ANN, id: 'ben', name: 'Ben', dob: `${benBornIn}-03-01` },
  ];
  return projected(
    { household: { filingStatus: 'marriedFilingJointly', people }, ...sections },
    { deathAgeByPersonId: { ben: 2026 - benBornIn }, captureAnnualCashFlow: true },
  );
}

test('distributions of what a spouse left are required by the age of the survivor', () => {
  const accounts = [account('bens', 'traditional', 265_000, ofBen), cash];
  const result = widowed({ annBornIn: 1956, accounts });
  // At 76 the uniform table says 23.7, and 26.5 at 73.
  const left = 265_000 - 265_000 / 23.7;
  expect([2026, 2027, 2028, 2029].map((year) => yearOf(result, year).rmd)).toEqual([
    expect.closeTo(265_000 / 23.7, 6),
    0,
    0,
    expect.closeTo(left / 26.5, 6),
  ]);
});

test.each([
  [2028, 0],
  [2029, 150_000],
])('of a gain of 400,000 on the home, a widow who sells it in %d is taxed on %d', (year, taxed) => {
  const home = {
    ...account('home', 'property', 0),
    value: 500_000,
    costBasis: 100_000,
    primaryResidence: true,
    plannedSaleYear: year,
    expectedNetProceeds: null,
  };
  const result = widowed({ annBornIn: 1956, accounts: [home, cash] });
  expect(yearOf(result, year).advisoryFederalTax.input.capitalGains).toBe(taxed);
});

test('a young widow is not penalized for what she takes, and shares in what was taxed before', () => {
  const yearAfter = (ownerPersonId: string) => {
    const accounts = [
      account('ira', 'traditional', 400_000, {
        ...ofBen,
        ownerPersonId,
        nondeductibleBasis: 100_000,
      }),
      account('roth', 'roth', 100_000, { ...ofBen, ownerPersonId, contributionBasis: 0 }),
    ];
    const strategies = { withdrawalOrder: { mode: 'proportional' } };
    const expenses = { baseAnnual: 50_000 };
    return yearOf(
      widowed({ annBornIn: 1980, benBornIn: 1966, accounts, strategies, expenses }),
      2027,
    );
  };
  const hers = yearAfter('ann');
  expect(hers.penalties).toBeGreaterThan(3_000);
  const left = yearAfter('ben');
  expect(left).toMatchObject({ penalties: 0, shortfall: 0 });
  expect(left.ownedNonRothIraAnnualReplay?.ownerReplays).toMatchObject([{ ownerPersonId: 'ann' }]);
});

test.each([
  ['with the late spouse', { kind: 'lifeOnly' }],
  ['after its last certain year', { kind: 'periodCertain', certainYears: 2 }],
])('an annuity that ends %s is no money of the survivor’s IRA', (_, payoutForm) => {
  const annuity = {
    ...account('annuity', 'annuity', 0),
    ownerPersonId: 'ben',
    startAge: 76,
    monthlyAmount: 500,
    colaPct: 0,
    taxablePct: 100,
    payoutForm,
    purchase: {
      year: 2026,
      premium: 100_000,
      fundingAccountId: 'ira',
      taxQualification: 'qualified',
    },
  };
  const ira = account('ira', 'traditional', 400_000, { ...ofBen, nondeductibleBasis: 100_000 });
  const result = widowed({ annBornIn: 1950, accounts: [ira, annuity, cash] });
  const { balances, ownedNonRothIraAnnualReplay } = yearOf(result, 2028);
  expect(ownedNonRothIraAnnualReplay?.ownerReplays).toMatchObject([
    { ownerPersonId: 'ann', yearEndValueAmount: Math.round((balances['ira'] ?? 0) * 100) },
  ]);
});

test('nobody saves for a late spouse out of the survivor’s wages, and periodic payments end', () => {
  const saved = { annualContribution: 5_000, employerMatch: { matchPct: 100, capPctOfPay: 5 } };
  const sepp = { startAge: 56, method: 'rmd' };
  const result = widowed({
    annBornIn: 1971,
    benBornIn: 1970,
    accounts: [
      account('401k', 'traditional', 100_000, { ...ofBen, kind: 'employer', ...saved }),
      account('bens', 'traditional', 100_000, { ...ofBen, sepp }),
      cash,
    ],
    incomes: ['ann', 'ben'].map((personId) => ({
      type: 'wages',
      id: personId,
      personId,
      annualGross: 100_000,
      endAge: 65,
    })),
  });
  const [both, alone] = [yearOf(result, 2026), yearOf(result, 2027)];
  expect([both.contributions, both.employerMatch]).toEqual([5_000, 5_000]);
  expect(both.sepp).toBeGreaterThan(0);
  expect(alone).toMatchObject({ contributions: 0, employerMatch: 0, sepp: 0 });
});

test('a conversion planned for the late spouse’s IRA is the survivor’s', () => {
  const amounts = { requestedAmount: 1_000_000 };
  const conversion = sampleConversion({
    ...amounts,
    year: 2030,
    executionDate: '2030-06-30',
    personId: 'ben',
    allocations: [{ allocationId: 'a', sourceAccountId: 'bens', ...amounts }],
    destinationRothAccountId: 'bensRoth',
  });
  const result = widowed({
    annBornIn: 1960,
    accounts: [
      account('bens', 'traditional', 100_000, ofBen),
      account('bensRoth', 'roth', 0, ofBen),
      cash,
    ],
    strategies: { retirementActions: [conversion] },
    retirementActionEligibilityFacts: traditionalIraFacts(['bens']),
  });
  const { rothConversion, retirementActionPublication } = yearOf(result, 2030);
  expect(rothConversion).toBe(10_000);
  expect(retirementActionPublication?.records).toMatchObject([
    { personId: 'ann', outcome: 'executed' },
  ]);
});

test('every year of a couple explains its movements, also when one of them is alone', () => {
  const { next } = createRng(11);
  const upTo = (largest: number) => Math.round(next() * largest * 100) / 100;
  for (let round = 0; round < 30; round += 1) {
    const accounts = ['ann', 'ben'].flatMap((ownerPersonId) => {
      const own = { ownerPersonId, annualReturnPct: null };
      return [
        account(`${ownerPersonId} ira`, 'traditional', upTo(900_000), {
          ...own,
          kind: 'ira',
          nondeductibleBasis: next() < 0.5 ? upTo(60_000) : 0,
        }),
        account(`${ownerPersonId} 401k`, 'traditional', upTo(300_000), {
          ...own,
          kind: 'employer',
        }),
        account(`${ownerPersonId} roth`, 'roth', upTo(90_000), { ...own, kind: 'ira' }),
      ];
    });
    const { years } = widowed({
      annBornIn: 1945 + Math.floor(next() * 35),
      benBornIn: 1945 + Math.floor(next() * 20),
      accounts: [...accounts, cash],
      assumptions: { inflationPct: 2.5, defaultReturnPct: 5 },
      expenses: { baseAnnual: upTo(90_000) },
      strategies: {
        qcdAnnual: next() < 0.5 ? 5_000 : 0,
        rothConversion: { mode: 'manual', conversions: [{ year: 2028, amount: 30_000 }] },
      },
    });
    expect(years.flatMap(problemsOfYear)).toEqual([]);
    expect(years.flatMap((year) => year.cashFlow?.reconciliation.diagnostics)).toEqual([]);
  }
});
