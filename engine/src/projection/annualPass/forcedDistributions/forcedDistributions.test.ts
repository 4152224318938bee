import { expect, test } from 'vitest';
import { sampleQcd, traditionalIraFacts } from '../../../actions/testing/sampleRequests.ts';
import { ANN, projected, yearOf } from '../../simulate/testing/projected.ts';

const people = [{ ...ANN, dob: '1953-03-01' }];
const ira = {
  id: 'ira',
  type: 'traditional',
  kind: 'ira',
  // At 73, one part in 26.5 of the balance has to be distributed.
  balance: 132_500,
  annualContribution: 0,
};
const cash = { id: 'cash', type: 'cash', balance: 50_000, annualContribution: 0 };
const retirementActionEligibilityFacts = traditionalIraFacts(['ira'], [2023, 2024, 2025, 2026]);

test('of a required distribution, what was taxed before and what is given away is no income', () => {
  const [year] = projected({
    household: { people },
    accounts: [{ ...ira, nondeductibleBasis: 26_500 }, cash],
    strategies: { qcdAnnual: 1_500 },
  }).years;
  expect(year?.rmd).toBeCloseTo(5_000, 6);
  // What is given to a charity is no distribution in the eyes of Form 8606.
  const taxedBefore = 26_500 / (132_500 - 1_500);
  expect(year?.magi).toBeCloseTo((5_000 - 1_500) * (1 - taxedBefore), 2);
});

test('a gift by name costs the household nothing while its first distribution waits', () => {
  const applicablePlan = { kind: 'ownedTraditionalIras', payeePersonId: 'ann' } as const;
  const cashAfter = (retirementActions: object[]) => {
    const [year] = projected(
      {
        household: { people },
        accounts: [ira, cash],
        retirementActionEligibilityFacts,
        strategies: { retirementActions },
      },
      { rmdFirstYearDeferrals: [{ distributionCalendarYear: 2026, applicablePlan }] },
    ).years;
    expect(year?.rmd).toBe(0);
    return { given: year?.qcd, cash: year?.balances['cash'] };
  };
  const without = cashAfter([]);
  const gift = sampleQcd({
    requestedAmount: 300_000,
    allocation: { allocationId: 'a', sourceAccountId: 'ira', requestedAmount: 300_000 },
  });
  expect(cashAfter([gift])).toEqual({ given: 3_000, cash: without.cash });
});

const wagesUntil = (endAge: number) => [
  { type: 'wages', id: 'job', personId: 'ann', annualGross: 60_000, endAge },
];

test('who still works takes nothing out of that employer’s plan until the year of retirement', () => {
  const plan = (id: string, members = {}) => ({
    ...ira,
    id,
    kind: 'employer',
    balance: 100_000,
    ...members,
  });
  const current = { employerPlanId: 'shop' };
  const result = projected({
    // Ann is 74 in 2026.
    household: { people: [{ ...ANN, dob: '1952-03-01' }] },
    accounts: [
      plan('former'),
      plan('current', current),
      { ...plan('designated', current), type: 'roth', annualContribution: 1_000 },
      cash,
    ],
    incomes: wagesUntil(75),
  });
  const balances = (year: number) => yearOf(result, year).balances;
  // The uniform table says 25.5 at 74, and 24.6 a year later.
  expect(balances(2026)).toMatchObject({ former: 100_000 - 100_000 / 25.5, current: 100_000 });
  expect(balances(2027)['current']).toBeCloseTo(100_000 - 100_000 / 24.6, 6);
});

test('one contribution after 70½ lowers one gift, where nothing was deducted before', () => {
  const magiOf = (statedYears: readonly number[]) => {
    const result = projected({
      // Ann is 70½ in 2022. Distributions are required from 2025 on.
      household: { people: [{ ...ANN, dob: '1952-03-01' }] },
      accounts: [{ ...ira, annualContribution: 4_000 }, cash],
      incomes: wagesUntil(75),
      strategies: { qcdAnnual: 3_000 },
      retirementActionEligibilityFacts: traditionalIraFacts(['ira'], statedYears),
    });
    // The part of the required distributions that is not income.
    return [2027, 2028, 2029].map((year) => yearOf(result, year).rmd - yearOf(result, year).magi);
  };
  // The 4,000 that were deducted count against gifts: 3,000 against that of 2026, and 1,000 against
  // the next.
  expect(magiOf([2022, 2023, 2024, 2025])).toEqual(
    [2_000, 3_000, 3_000].map((x) => expect.closeTo(x, 6)),
  );
  expect(magiOf([2022, 2024, 2025])).toEqual([0, 0, 0].map((x) => expect.closeTo(x, 6)));
});

test('a state that taxes no distribution does not tax the part of a gift that is income', () => {
  // Both households have the same federal income: one deducts 4,000, but can exclude 4,000 less of
  // its gift.
  const taxOf = (annualContribution: number) => {
    const [year] = projected({
      household: { state: 'IL', people: [{ ...ANN, dob: '1952-03-01' }] },
      accounts: [{ ...ira, annualContribution }, cash],
      incomes: wagesUntil(75),
      strategies: { qcdAnnual: 5_000 },
      retirementActionEligibilityFacts: traditionalIraFacts(['ira'], [2022, 2023, 2024, 2025]),
    }).years;
    return { magi: year?.magi ?? 0, tax: year?.tax ?? 0 };
  };
  const saver = taxOf(4_000);
  const other = taxOf(0);
  expect(saver.magi).toBeCloseTo(other.magi, 6);
  // Illinois taxes wages at 4.95 %, but no distributions. So only the deduction makes a difference
  // there.
  expect(other.tax - saver.tax).toBeCloseTo(4_000 * 0.0495, 2);
});

test('a donor with two IRAs gives no more than one person may', () => {
  const people = [
    { ...ANN, dob: '1955-03-01' },
    { ...ANN, id: 'ben', name: 'Ben', dob: '1955-03-01' },
  ];
  const rich = { ...ira, balance: 400_000 };
  const [year] = projected({
    household: { filingStatus: 'marriedFilingJointly', people },
    accounts: [rich, { ...rich, id: 'second' }, cash],
    strategies: { qcdAnnual: 1_000_000 },
  }).years;
  expect(year?.qcd).toBe(111_000);
});
