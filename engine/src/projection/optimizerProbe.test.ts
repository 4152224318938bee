import { expect, test } from 'vitest';
import { part, sampleWithdrawal } from '../actions/testing/sampleRequests.ts';
import type { OptimizerProbe } from './optimizerProbe.ts';
import { ANN, projected } from './simulate/testing/projected.ts';

const BEN = { ...ANN, id: 'ben', name: 'Ben', dob: '1951-05-10', sex: 'male' };
const ira = { id: 'ira', type: 'traditional', kind: 'ira', annualContribution: 0 };

const ACCOUNTS = [
  { ...ira, balance: 600_000, nondeductibleBasis: 60_000 },
  { ...ira, id: 'bens', ownerPersonId: 'ben', balance: 900_000 },
  { id: 'roth', type: 'roth', kind: 'ira', balance: 50_000, annualContribution: 0 },
  { id: 'cash', type: 'cash', balance: 300_000, annualContribution: 0 },
  {
    id: 'home',
    type: 'property',
    ownerPersonId: null,
    value: 400_000,
    plannedSaleYear: 2029,
    expectedNetProceeds: 380_000,
  },
];

test('the probes of a year add up to its income and to its cash', () => {
  const probes: OptimizerProbe[] = [];
  const { years } = projected(
    {
      household: { filingStatus: 'marriedFilingJointly', people: [ANN, BEN] },
      accounts: ACCOUNTS,
      expenses: { baseAnnual: 90_000 },
      strategies: { qcdAnnual: 10_000 },
    },
    { captureOptimizerInputs: (probe) => probes.push(probe) },
  );
  expect(probes.map(({ year }) => year)).toEqual(years.map(({ year }) => year));
  for (const [index, probe] of probes.entries()) {
    const year = years[index];
    if (year === undefined) break;
    expect(probe.incumbentModeledMagiBeforeTaxableWithdrawalGains).toBeCloseTo(year.magi, 2);
    const late = year.year === 2029 ? probe.unbucketedAssetCash : 0;
    expect(late > 0).toBe(year.year === 2029);
    const need = probe.spendingNeed + probe.forcedDistributionCashDiversion - probe.exogenousCash;
    const paid = year.withdrawals.total - year.surplusInvested + year.shortfall;
    expect(need + year.tax + year.penalties, `${year.year}`).toBeCloseTo(paid, 2);
  }
  const untaxed = 60_000 / 1_500_000;
  expect(probes[0]?.rothConversionTaxableFraction).toBeCloseTo(1 - untaxed, 2);
});

test('money that an action moved is told account by account', () => {
  const probes: OptimizerProbe[] = [];
  const retirementActions = [
    sampleWithdrawal({ requestedAmount: 150, allocations: [part('a', 'cash', 150)] }),
  ];
  projected(
    { accounts: ACCOUNTS.filter(({ id }) => id === 'cash'), strategies: { retirementActions } },
    { horizonEndYear: 2026, captureOptimizerInputs: (probe) => probes.push(probe) },
  );
  expect(probes[0]).toMatchObject({
    committedActionAccountMovement: [{ accountId: 'cash', amount: -1.5 }],
    committedActionProceeds: 1.5,
  });
});
