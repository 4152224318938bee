/*
 * Runs whole-household projections and checks the yearly cash flow statement that comes out, and
 * checks directly how a shortfall is spread over uses. Most tests describe parts of a plan and
 * pass them to `statement`, which projects them and insists that the chosen year reconciles; the
 * test then looks up lines by id or kind. The expected figures follow from the inputs together
 * with the projection's tax and healthcare rules, so a change in those rules can move them even
 * when the statement code is untouched.
 */
import { expect, test } from 'vitest';
import { ANN, projected, yearOf } from '../simulate/testing/projected.ts';
import type { AnnualCashFlowStatement } from './statement.ts';
import { attributeCashFlowShortfall, type PendingUse } from './useLines.ts';

/**
 * Spreads `members` last, so a test can add fields such as `kind` or `costBasis` and could also
 * replace a default.
 */
const account = (id: string, type: string, balance: number, members = {}) => ({
  id,
  type,
  balance,
  annualContribution: 0,
  ...members,
});

/**
 * Projects the sections with capture switched on and returns the statement of one year. Because
 * reconciliation is asserted here, each test that goes through this helper also checks that
 * sources match uses, ids are unique and required identities are present.
 */
function statement(sections: Record<string, object>, year = 2026): AnnualCashFlowStatement {
  const { cashFlow } = yearOf(projected(sections, { captureAnnualCashFlow: true }), year);
  if (cashFlow === undefined) throw new Error('no cash flow');
  expect(cashFlow.reconciliation).toMatchObject({ status: 'reconciled', diagnostics: [] });
  return cashFlow;
}

/**
 * Flattens three sections into one map from line id to dollars. Uses count with what was funded,
 * not what was requested, and transfers with what left their source. An id starts with its
 * section, so lines of different sections cannot overwrite each other.
 */
const amountsOf = ({ sourceLines, useLines, transferLines }: AnnualCashFlowStatement) =>
  Object.fromEntries([
    ...sourceLines.map((line) => [line.id, line.amountPlanDollars]),
    ...useLines.map((line) => [line.id, line.fundedPlanDollars]),
    ...transferLines.map((line) => [line.id, line.debitPlanDollars]),
  ]);

test('a year tells where each dollar came from and went', () => {
  const flow = statement({
    household: { people: [{ ...ANN, dob: '1953-03-01' }] },
    accounts: [account('ira', 'traditional', 265_000, { kind: 'ira' }), account('cash', 'cash', 0)],
    strategies: { qcdAnnual: 10_000 },
    expenses: { baseAnnual: 5_000 },
  });
  const amounts = amountsOf(flow);
  expect(amounts).toMatchObject({
    // All of the required distribution went to charity.
    'source:requiredMinimumDistribution:ownedIraPool:ann': 0,
    'transfer:qualifiedCharitableDistribution:rmd:ann': 10_000,
    'use:requiredLifestyle:household': 5_000,
    'use:healthcare:household': expect.closeTo(2_434.8, 6),
  });
  // The cash account is empty, so the IRA pays 5,000 + 2,434.80 = 7,434.80. The looser precision
  // leaves room for the search for withdrawals, which settles only to within half a cent.
  expect(amounts['source:needBasedPortfolioWithdrawal:ira']).toBeCloseTo(7_434.8, 1);
});

test('cash without an account pays before any withdrawal, and what a year leaves of it stays', () => {
  const sections = {
    household: { people: [{ ...ANN, dob: '1965-03-01', retirementAge: 62 }] },
    incomes: [
      {
        type: 'oneTime',
        id: 'prize',
        label: 'Prize',
        year: 2026,
        amount: 100_000,
        inflationAdjusted: false,
        taxTreatment: 'none',
      },
    ],
    accounts: [account('ira', 'traditional', 200_000, { kind: 'ira' })],
    expenses: { baseAnnual: 40_000 },
  };
  const idleCash = 'source:unassignedCash:household';
  const flows = [2026, 2027, 2028, 2029].map((year) => amountsOf(statement(sections, year)));
  // The prize of 100,000 pays 40,000 in 2026 and leaves 60,000. Of that, 2027 takes 40,000 and
  // 2028 the last 20,000. In 2026 and 2029 the statement has no such line at all, hence
  // `undefined` and not 0.
  expect(flows.map((amounts) => amounts[idleCash])).toEqual([undefined, 40_000, 20_000, undefined]);
  expect(flows[1]).not.toHaveProperty('source:needBasedPortfolioWithdrawal:ira');
  // Idle cash covers only half of the 40,000 in 2028. The IRA has to supply the other 20,000 and
  // whatever else the year costs.
  expect(flows[2]?.['source:needBasedPortfolioWithdrawal:ira']).toBeGreaterThan(20_000);
  // With no accounts the same idle cash must show up in the yearly withdrawals, and the plan runs
  // dry in 2028, when 20,000 meets expenses of 40,000.
  const { years, depletionYear } = projected({ ...sections, accounts: [] });
  expect(years.slice(0, 3).map((year) => year.withdrawals.cash)).toEqual([0, 40_000, 20_000]);
  expect(depletionYear).toBe(2028);
});

test('a penalty belongs to the account that was drawn on too early', () => {
  const young = { ...ANN, dob: '1980-03-01', retirementAge: 40 };
  const flow = statement({
    household: { people: [young] },
    accounts: [account('ira', 'traditional', 500_000, { kind: 'ira' })],
    expenses: { baseAnnual: 40_000 },
  });
  const penalty = flow.useLines.find(({ kind }) => kind === 'earlyWithdrawalPenalty');
  expect(penalty).toMatchObject({
    id: 'use:earlyWithdrawalPenalty:account:ira:traditionalEarly',
    penaltyClass: 'traditionalEarly',
  });
  const withdrawn = amountsOf(flow)['source:needBasedPortfolioWithdrawal:ira'] ?? 0;
  // The penalty is a tenth of the amount withdrawn, and it is compared with the withdrawal line so
  // that the test need not know how large that withdrawal has to be.
  expect(penalty?.fundedPlanDollars).toBeCloseTo(withdrawn / 10, 6);
});

test('yields are told by how they are taxed, and those that only a contract states are no cash', () => {
  const contract = {
    year: 2026,
    premiumBasis: 'premiumField',
    taxExemptInterest: { state: 'known', amount: 300 },
    foreignExclusionAddback: { state: 'notApplicable', amount: null },
    assertions: {
      coverageEligibility: 'supported',
      form8814: 'notApplicable',
      specialAllocation: 'notApplicable',
      marriedFilingSeparatelyException: 'notApplicable',
      selfEmployedHealthInsuranceDeduction: 'unsupported',
      otherMaterialFacts: 'none',
    },
  };
  const flow = statement({
    household: { people: [{ ...ANN, dob: '1970-03-01' }] },
    accounts: [
      account('funds', 'taxable', 100_000, {
        costBasis: 100_000,
        interestYieldPct: 1,
        dividendYieldPct: 2,
        qualifiedRatio: 0.75,
        taxExemptInterestYieldPct: 0.2,
        reinvestDividends: false,
      }),
    ],
    expenses: {
      healthcare: {
        pre65MonthlyPremiumPerPerson: 500,
        applyAcaCredit: true,
        medicareExtrasMonthlyPerPerson: 0,
        acaYears: [contract],
      },
    },
  });
  const paid = flow.sourceLines.find(({ kind }) => kind === 'taxableAccountYield');
  // Interest is 1% of 100,000. Dividends are 2%, or 2,000, of which the ratio 0.75 makes 1,500
  // qualified and leaves 500 ordinary. The two ordinary entries stay apart because they are not
  // merged by kind.
  expect(paid?.taxCharacter).toEqual([
    { kind: 'ordinaryIncome', amountPlanDollars: 1_000 },
    { kind: 'ordinaryIncome', amountPlanDollars: 500 },
    { kind: 'qualifiedDividend', amountPlanDollars: 1_500 },
  ]);
  // The account yields 0.2% of 100,000, or 200, of tax-exempt interest, while the contract states
  // 300. Only the excess of 100 becomes metadata, since no cash came with it.
  expect(flow.taxCharacterMetadata).toEqual([
    {
      id: 'metadata:taxExemptInterestAttestedExcess:household',
      taxCharacter: { kind: 'taxExemptIncome', amountPlanDollars: 100 },
      identities: [],
    },
  ]);
});

test('the tax on a missed distribution is a tax', () => {
  const provenance = { source: 'Custodian', asOf: '2027-01-10' };
  const inherited = {
    ownerDeathYear: 2021,
    ownerDeathDate: '2021-06-01',
    decedentHadStartedRmds: false,
    beneficiary: { beneficiaryClass: 'estate', provenance },
    verifiedNonDesignatedRegime: {
      classification: 'non-designated-beneficiary',
      schedule: 'five-year',
      provenance,
    },
    completedDeadlineObservation: {
      taxYear: 2026,
      openingBenefit: 90_000,
      distributedByDeadline: 50_000,
      legalDistributionDeadline: '2026-12-31',
      observedAsOfDate: '2027-01-05',
      provenance,
    },
  };
  const flow = statement({
    accounts: [
      account('ira', 'traditional', 40_000, { kind: 'ira', inherited }),
      account('cash', 'cash', 90_000),
    ],
  });
  const taxes = flow.useLines.filter(({ kind }) => kind === 'settledTax');
  // By the deadline 50,000 of 90,000 had been distributed. The tax is a quarter of the missing
  // 40,000.
  expect(taxes).toMatchObject([{ fundedPlanDollars: 10_000 }]);
  expect(flow.useLines.some(({ kind }) => kind === 'earlyWithdrawalPenalty')).toBe(false);
});

test('a year that falls short says what was not paid', () => {
  const flow = statement({
    accounts: [account('cash', 'cash', 10_000)],
    expenses: { baseAnnual: 30_000, requiredAnnual: 12_000 },
  });
  // Healthcare of about 2,435 and required spending of 12,000 compete for 10,000 of cash, so both
  // lose the same share, about 30.7%. The target layer is 30,000 - 12,000 = 18,000 and gets
  // nothing, because it gives way first.
  expect(
    flow.useLines.map(({ kind, unfundedPlanDollars }) => [kind, Math.round(unfundedPlanDollars)]),
  ).toEqual([
    ['healthcare', 748],
    ['requiredLifestyle', 3_687],
    ['targetLifestyle', 18_000],
  ]);
});

test('what is missing is taken off the least urgent uses, by their share', () => {
  const use = (id: string, layer: PendingUse['layer'], amount: number): PendingUse => ({
    id,
    kind: 'oneTimeGoal',
    layer,
    requested: amount,
    attempted: amount,
    identities: [],
  });
  const uses = [use('a', 'target', 600), use('b', 'required', 50), use('c', 'target', 300)];
  const fundedAfter = (missing: number) => {
    const { lines, remainingUnattributed } = attributeCashFlowShortfall(uses, missing);
    return [...lines.map((line) => line.fundedPlanDollars), remainingUnattributed];
  };
  // The two target uses share the 300 as 600 to 300, losing 200 and 100, and the required use is
  // untouched.
  expect(fundedAfter(300)).toEqual([400, 50, 200, 0]);
  // The target layer can give up only 900, so the other 20 come off the required 50.
  expect(fundedAfter(920)).toEqual([0, 30, 0, 0]);
  // All uses together come to 950, which leaves 10 that no line can absorb.
  expect(fundedAfter(960)).toEqual([0, 0, 0, 10]);
});
