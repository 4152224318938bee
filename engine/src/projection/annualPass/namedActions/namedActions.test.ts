import { expect, test } from 'vitest';
import { exactAnnualLiabilityFromPlanDollars } from '../../../actions/linkedWithdrawals/annualLiability.ts';
import type { CounterfactualLiability } from '../../../actions/linkedWithdrawals/liabilityRun.ts';
import { sampleQcd, traditionalIraFacts } from '../../../actions/testing/sampleRequests.ts';
import { ANN, projected, yearOf } from '../../simulate/testing/projected.ts';

const provenance = { source: 'manual' };
const part = (sourceAccountId: string, requestedAmount: number, allocationId = 'a') => ({
  allocationId,
  sourceAccountId,
  requestedAmount,
});
const action = (actionId: string, kind: string, members: object) => ({
  actionId,
  kind,
  year: 2026,
  executionDate: '2026-06-30',
  executionSequence: 1,
  provenance,
  personId: 'ann',
  ...members,
});
const withdrawal = (
  actionId: string,
  allocations: readonly ReturnType<typeof part>[],
  members = {},
) =>
  action(actionId, 'ordinaryWithdrawal', {
    allocations,
    requestedAmount: allocations.reduce((sum, row) => sum + row.requestedAmount, 0),
    purpose: { kind: 'spending' },
    ...members,
  });
const conversion = (actionId: string, requestedAmount: number, members = {}) =>
  action(actionId, 'rothConversion', {
    allocations: [part('ira', requestedAmount)],
    requestedAmount,
    destinationRothAccountId: 'roth',
    taxFunding: { kind: 'noneExpected' },
    ...members,
  });

const cash = { id: 'cash', type: 'cash', balance: 200_000, annualContribution: 0 };
const taxable = {
  id: 'taxable',
  type: 'taxable',
  balance: 1_000,
  costBasis: 400,
  annualContribution: 0,
};
const ira = {
  id: 'ira',
  type: 'traditional',
  kind: 'ira',
  balance: 100_000,
  annualContribution: 0,
};
const roth = { id: 'roth', type: 'roth', kind: 'ira', balance: 0, annualContribution: 0 };
const retirementActionEligibilityFacts = traditionalIraFacts(['ira']);

const year = (
  retirementActions: readonly object[],
  accounts: readonly object[] = [ira, roth, cash, taxable],
  sections: Record<string, object> = {},
) =>
  yearOf(
    projected({
      accounts,
      strategies: { retirementActions },
      retirementActionEligibilityFacts,
      ...sections,
    }),
    2026,
  );

test('a withdrawal from a taxable account realizes its share of the gain', () => {
  const result = year([
    withdrawal('first', [part('taxable', 33_333)]),
    withdrawal('second', [part('taxable', 80_000)], { executionSequence: 2 }),
  ]);
  const records = result.retirementActionPublication?.records;
  expect(records).toMatchObject([
    { actionId: 'first', outcome: 'executed', executedAmount: 33_333 },
    {
      actionId: 'second',
      outcome: 'partial',
      executedAmount: 66_667,
      reasons: [{ code: 'source-balance-trimmed' }],
    },
  ]);
  expect(result.retirementActionExecution?.evidence[0]?.taxCharacter).toMatchObject([
    { kind: 'basisReturn', amount: 13_333 },
    { kind: 'capitalGain', amount: 20_000 },
  ]);
  expect(result.realizedGains).toBeCloseTo(600, 6);
  expect(result.balances).toMatchObject({ taxable: 0 });
});

test('a withdrawal moves nothing while one of its sources cannot be used', () => {
  const result = year([withdrawal('both', [part('cash', 100, 'a'), part('ira', 100, 'b')])]);
  expect(result.retirementActionPublication?.records).toMatchObject([
    { outcome: 'unsupported', reasons: [{ code: 'withdrawal-source-type-unsupported' }] },
  ]);
  expect(result.withdrawals.cash).toBeCloseTo(2_434.8, 6);
});

test('a planned conversion moves to the cent, and empties what it nearly empties', () => {
  const accounts = [{ ...ira, balance: 1_000.3 }, roth, cash];
  const result = year(
    [conversion('first', 40_010), conversion('second', 60_020, { executionSequence: 2 })],
    accounts,
  );
  expect(result.balances).toMatchObject({ ira: 0, roth: 1_000.3 });
  expect(result.rothConversion).toBeCloseTo(1_000.3, 9);
  expect(result.rothConversionActionExecution).toMatchObject({
    committed: true,
    evidence: [{ taxableConvertedAmount: 40_010 }, { outcome: 'executed' }],
  });
});

test.each([
  ['more than the IRA holds', 10_000_001, {}, 'conversion-balance-trimmed'],
  ['without a date', 100, { executionDate: '' }, 'conversion-date-missing'],
  [
    'out of which its tax is withheld',
    100,
    { taxFunding: { kind: 'conversionPrincipalWithholding', amount: 10 } },
    'conversion-principal-withholding-unsupported',
  ],
])('a conversion of %s is refused whole', (_, amount, members, code) => {
  const result = year([conversion('conversion', amount, members)]);
  expect(result.rothConversion).toBe(0);
  const [record] = result.retirementActionPublication?.records ?? [];
  expect(record?.reasons.map((reason) => reason.code)).toEqual([code]);
});

const linked = (withdrawn: number) => [
  conversion('conversion', 2_000_000, {
    taxFunding: { kind: 'linkedWithdrawal', withdrawalActionId: 'tax' },
  }),
  withdrawal('tax', [part('cash', withdrawn)], {
    purpose: { kind: 'taxPayment', referenceId: 'conversion' },
    executionSequence: 2,
  }),
];

// Single, 67, with an income of 99,999. 20,000 more are taxed at 22 percent, and so are the 1,200
// by which they lower the deduction for seniors.
const pension = {
  incomes: [
    {
      id: 'lease',
      type: 'recurring',
      label: 'Lease',
      personId: 'ann',
      annualAmount: 99_999,
      startYear: 2026,
      endYear: 2026,
      inflationAdjusted: false,
      taxTreatment: 'ordinary',
    },
  ],
};

test('a linked withdrawal pays its conversion’s tax to the cent, or neither moves', () => {
  const people = [{ ...ANN, dob: '1959-05-10' }];
  const sections = { household: { people }, ...pension };
  const paid = year(linked(466_400), [ira, roth, cash], sections);
  expect(paid.conversionLinkedWithdrawalGroupExecution).toMatchObject({
    status: 'executed',
    funding: {
      members: [
        {
          baselineAnnualTaxLiability: { numeratorMinorUnits: 29_321_917, denominator: 25 },
          candidateAnnualTaxLiability: { numeratorMinorUnits: 40_981_917, denominator: 25 },
          requiredFundingAmount: 466_400,
          evaluation: 'satisfied',
        },
      ],
    },
  });
  expect(paid.rothConversion).toBe(20_000);

  const short = year(linked(466_399), [ira, roth, cash], sections);
  expect(short.rothConversion).toBe(0);
  expect(short.conversionLinkedWithdrawalGroupExecution?.groups).toMatchObject([
    { conversionActionId: 'conversion', requiredFundingAmount: 466_400 },
  ]);
  expect(short.retirementActionPublication?.records).toMatchObject([
    { outcome: 'refused', reasons: [{ code: 'conversion-tax-funding-unallocated' }] },
    { outcome: 'refused', reasons: [{ code: 'conversion-tax-funding-unallocated' }] },
  ]);
});

test('of an IRA with after-tax money, nobody can tell what a conversion’s tax comes to', () => {
  const mixed = { ...ira, nondeductibleBasis: 30_000 };
  const { conversionLinkedWithdrawalGroupExecution: linkedGroups, ...result } = year(
    linked(466_400),
    [mixed, roth, cash],
    pension,
  );
  expect(linkedGroups?.groups).toMatchObject([{ requiredFundingAmount: null }]);
  expect(result.retirementActionPublication?.records).toMatchObject([
    { reasons: [{ code: 'conversion-tax-funding-evidence-unsupported' }] },
    { reasons: [{ code: 'conversion-tax-funding-evidence-unsupported' }] },
  ]);
});

test('a year can be asked what it would owe without an action', () => {
  const owed: CounterfactualLiability[] = [];
  const sections = {
    accounts: [{ ...taxable, balance: 300_000, costBasis: 0 }, cash],
    strategies: { retirementActions: [withdrawal('w', [part('taxable', 20_000_000)])] },
  };
  const yearWithout = (omitActionIds: readonly string[]) =>
    projected(sections, {
      horizonEndYear: 2026,
      annualCounterfactual: { omitActionIds, capture: (_, liability) => owed.push(liability) },
    }).years[0];
  expect(yearWithout(['w'])?.tax).toBeGreaterThan(0);
  yearWithout(['w', 'w']);
  yearWithout([' ']);
  const refused = {
    reason: 'requestInvalid',
    detail: 'The omitted action IDs must be a set of distinct nonblank identifiers.',
  };
  expect(owed).toMatchObject([
    { liability: exactAnnualLiabilityFromPlanDollars(0, 0) },
    refused,
    refused,
  ]);
});

const gift = (requestedAmount: number) =>
  sampleQcd({ requestedAmount, allocation: part('ira', requestedAmount) });
const deductibleIraContributions = (taxYears: readonly number[], amountCents = 0) =>
  taxYears.map((taxYear) => ({
    evidenceId: `contribution-${taxYear}`,
    donorPersonId: 'ann',
    taxYear,
    amountCents,
    provenance,
  }));

test('a gift out of an IRA is no income, and none of it moves where a part would be', () => {
  const people = [{ ...ANN, dob: '1954-05-10' }];
  const ofYears = (amountCents: number) => ({
    household: { people },
    retirementActionEligibilityFacts: {
      ...retirementActionEligibilityFacts,
      deductibleIraContributions: deductibleIraContributions([2024, 2025, 2026], amountCents),
    },
  });
  const given = year([gift(500_000)], [ira, roth, cash], ofYears(0));
  expect(given).toMatchObject({ qcd: 5_000, magi: 0, balances: { ira: 95_000 } });
  const taxed = year([gift(500_000)], [ira, roth, cash], ofYears(100));
  expect(taxed).toMatchObject({ qcd: 0, balances: { ira: 100_000 } });
  expect(taxed.qcdActionExecution?.issues).toMatchObject([
    { kind: 'charitableDeductionUnsupported', actionId: 'gift' },
  ]);
});
