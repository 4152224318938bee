import { describe, expect, test } from 'vitest';
import { createStateTaxCalculator } from './stateTaxCalculator.ts';
import type { StateTaxInput } from './stateTaxTypes.ts';
import { distribution, singleIn2026 } from './testing/stateTaxYear.ts';

const calculator = createStateTaxCalculator();

/** The states of a year in order, each with its months, as in `livedIn('KY', 6, 'FL', 6)`. */
function livedIn(...stays: readonly (string | number)[]): Partial<StateTaxInput> {
  const stateResidency = [];
  for (let index = 0; index < stays.length; index += 2) {
    stateResidency.push({ state: String(stays[index]), months: Number(stays[index + 1]) });
  }
  return { state: stateResidency.at(-1)?.state, stateResidency };
}

function pricedYear(input: Partial<StateTaxInput>) {
  const result = calculator.computeResult({ ...singleIn2026, ordinaryIncome: 100_000, ...input });
  return { ...result, missing: result.warnings.flatMap(({ missingFacts }) => missingFacts) };
}

test('the resident months are priced on their own, with a share of deduction and exclusion', () => {
  const year = pricedYear({
    ...livedIn('KY', 6, 'FL', 6),
    ordinaryIncome: 50_000,
    peopleAged65Plus: 1,
    agesAlive: [66],
    stateRetirementDistributions: [distribution({ federallyIncludedAmount: 50_000 })],
  });
  // Kentucky: 25,000 less half of 31,110 and half of 3,360, at 3.5 %.
  expect(year.taxableIncome).toBeCloseTo(7_765, 6);
  expect(year.amount).toBeCloseTo(271.775, 6);
  expect(year.missing).toStrictEqual(['partYearExclusionCap']);
  expect(year.partYear).toStrictEqual({
    slices: [
      { state: 'KY', months: 6, method: 'residentPeriod', totalTax: year.amount },
      { state: 'FL', months: 6, method: 'noIncomeTax', totalTax: 0 },
    ],
    undatedIncomeSpreadByMonths: 50_000,
  });
});

test('the tax of the full year is scaled by the federal income of the resident months', () => {
  const november = distribution({
    sourceKind: 'ordinaryPrivatePension',
    federallyIncludedAmount: 20_000,
    distributionDate: '2026-11-02',
  });
  const facts = { stateRetirementDistributions: [november] };
  const fullYear = pricedYear({ ...facts, state: 'NE' });
  const split = pricedYear({ ...facts, ...livedIn('NE', 3, 'TX', 9) });
  // Nebraska's three months get a quarter of the 80,000 without a date, and no November pension.
  expect(split.partYear?.slices[0]).toMatchObject({ method: 'incomePercentage', incomeRatio: 0.2 });
  expect(split.amount).toBeCloseTo(fullYear.amount * 0.2, 9);
  expect(split.taxableIncome).toBeCloseTo(fullYear.taxableIncome * 0.2, 9);
  expect(split.status).toBe('complete');
});

test('a state without a part-year method takes its months of a full year', () => {
  const year = pricedYear({ ...livedIn('WA', 6, 'TX', 6), year: 2028, ordinaryIncome: 3_000_000 });
  // Washington from 2028: 9.9 % above 1,000,000.
  expect(year.amount).toBeCloseTo(99_000, 6);
  expect(year.missing).toStrictEqual(['partYearMethod']);
});

test('Oregon measures its credit against the tax of the resident months', () => {
  const oregon = {
    ordinaryIncome: 20_000,
    peopleAged65Plus: 1,
    stateRetirementDistributions: [
      distribution({ sourceKind: 'ordinaryPrivatePension', federallyIncludedAmount: 20_000 }),
    ],
    stateHouseholdFacts: {
      stateFilingStatus: 'single',
      oregonHouseholdIncome: 7_500,
      householdGrossSocialSecurity: 0,
      householdGrossRailroadBenefits: 0,
    },
  } as const;
  const fullYear = pricedYear({ ...oregon, state: 'OR' });
  // Or. Rev. Stat. § 316.157: 9 % of at most 7,500.
  expect(fullYear.taxCredit).toBeCloseTo(675, 9);
  const split = pricedYear({ ...oregon, ...livedIn('OR', 9, 'TX', 3) });
  const beforeCredit = (fullYear.stateTax + 675) * 0.75;
  expect(split.stateTax).toBeCloseTo(beforeCredit - 675, 9);
  expect(split).toMatchObject({ amount: split.stateTax, totalTax: split.stateTax, missing: [] });
  // If no household income is stated, the return's 20,000 count. They leave a credit of 9 % of
  // 2,500.
  const { stateHouseholdFacts: _, ...unstated } = oregon;
  const { stateTax } = pricedYear({ ...unstated, ...livedIn('OR', 9, 'TX', 3) });
  expect(stateTax).toBeCloseTo(beforeCredit - 225, 9);
});

describe('what a split year cannot price is named', () => {
  test.each([
    [['NE', 5], ['stateResidency'], 1],
    [['NE', 8, 'TX', 7], ['stateResidency'], 2],
    [['NE', 0], ['stateResidency'], 0],
    [['XX', 6, 'NE', 6], ['stateTaxPack'], 1],
    [['NE', 3, 'TX', 6, 'NE', 3], ['stateResidency'], 3],
  ])('%o', (stays, missing, slices) => {
    const year = pricedYear(livedIn(...stays));
    expect(year.missing).toStrictEqual(missing);
    expect(year.partYear?.slices).toHaveLength(slices);
    expect(year.status).toBe('incomplete');
  });

  test.each([
    [['NE', 6, 'TX', 6], 1],
    [['FL', 6, 'TX', 6], 0],
  ])('a charitable distribution in a year in %o', (stays, times) => {
    const gift = {
      eventId: 'gift',
      accountId: 'ira',
      ownerPersonId: 'ann',
      directTransfer: true,
      grossIraDistribution: 4_000,
      directCharityTransfer: 4_000,
      federalExcludedAmount: 4_000,
      federalTaxableAmount: 0,
      federalBasisAllocated: 0,
      residency: 'unknown',
    } as const;
    const { warnings } = pricedYear({ ...livedIn(...stays), stateQcdEventFacts: [gift] });
    expect(warnings.map(({ code }) => code)).toStrictEqual(
      Array.from({ length: times }, () => 'state-qcd-residency-incomplete'),
    );
  });
});
