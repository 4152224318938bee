/*
 * Parses one full example of each account type that holds a balance and expects every member back,
 * in a fixed order. A last test shows that members foreign to a type are dropped without an error.
 */
import { expect, test } from 'vitest';
import { accountSchema } from './accounts.ts';

const common = {
  id: 'a',
  name: 'Account',
  ownerPersonId: null,
  annualReturnPct: null,
  estateBeneficiary: { destination: 'charity', charityPct: 50 },
};
/**
 * Each mix adds up to 100: 50 + 20 + 25 + 5 at the start and 20 + 10 + 60 + 10 at the end.
 */
const allocation = {
  mode: 'linear',
  rebalancing: 'none',
  from: { usStocks: 50, intlStocks: 20, bonds: 25, cash: 5 },
  to: { usStocks: 20, intlStocks: 10, bonds: 60, cash: 10 },
  startYear: 2030,
  endYear: 2040,
};
const contributionSchedule = [{ annualAmount: 1, fromAge: 50, toAge: null, escalationPct: 1 }];
const inherited = {
  ownerDeathYear: 2022,
  decedentHadStartedRmds: false,
  beneficiary: {
    beneficiaryClass: 'estate',
    provenance: { source: 'Custodian', asOf: '2023-01-31' },
  },
};
/**
 * Spread last into the two employer accounts. The order of these members, and the place of the
 * spread, are part of what the test expects.
 */
const planMembers = {
  employerMatch: { matchPct: 50, capPctOfPay: 6 },
  contributionSchedule,
  priorCalendarYearFicaWages: 160_000,
  employerPlanId: 'plan',
  allocation,
};

// Members are written in the order that parsing must produce, so moving a line in a row can break
// its test. The taxable row has a cost basis of 120 above its balance of 100: a loss is valid.
test.each([
  {
    ...common,
    type: 'taxable',
    balance: 100,
    costBasis: 120,
    interestYieldPct: 1,
    dividendYieldPct: 2,
    qualifiedRatio: 0,
    taxExemptInterestYieldPct: 3,
    reinvestDividends: false,
    allocation,
    annualContribution: 0,
    contributionSchedule,
    contributionScheduleAgeOf: 'ann',
  },
  {
    ...common,
    type: 'equityComp',
    balance: 100,
    costBasis: 10,
    annualContribution: 0,
    contributionSchedule,
    contributionScheduleAgeOf: 'ann',
    vestingMode: 'cliff',
    vestDate: '2027-12-31',
  },
  {
    ...common,
    type: 'traditional',
    kind: 'employer',
    employerPlanType: '403b',
    balance: 100,
    annualContribution: 0,
    inherited,
    nondeductibleBasis: 5,
    spouseSoleBeneficiary: true,
    sepp: { startAge: 59, method: 'rmd' },
    ...planMembers,
  },
  {
    ...common,
    type: 'roth',
    kind: 'employer',
    balance: 100,
    annualContribution: 0,
    contributionBasis: 40,
    inherited,
    ...planMembers,
  },
  {
    ...common,
    type: 'hsa',
    balance: 100,
    annualContribution: 0,
    contributionSchedule,
    withdrawalTreatment: 'capByMedicalExpenses',
    reimburseLater: true,
    beneficiary: 'nonSpouse',
    allocation,
  },
  {
    ...common,
    type: 'cash',
    balance: 100,
    annualContribution: 0,
    contributionSchedule,
    contributionScheduleAgeOf: 'ann',
  },
])('all that a $type account can hold is kept, in its order', (account) => {
  // Only the outer members are reversed; nested objects keep their order.
  const shuffled = Object.fromEntries(Object.entries(account).reverse());
  expect(JSON.stringify(accountSchema.parse(shuffled))).toBe(JSON.stringify(account));
});

test('what an account of its kind cannot hold is dropped', () => {
  const cash = { ...common, type: 'cash', balance: 1, annualContribution: 0 };
  // The value 1 would be no valid allocation or employer match, so passing shows that foreign
  // members are ignored without being checked.
  expect(accountSchema.parse({ ...cash, costBasis: 1, allocation: 1, employerMatch: 1 })).toEqual(
    cash,
  );
});
