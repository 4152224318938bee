import { describe, expect, test } from 'vitest';
import { allocateSplitYear, residencySpans, socialSecurityShare } from './splitYearAllocation.ts';
import { distribution, singleIn2026 } from './testing/stateTaxYear.ts';

test.each([
  [
    [5, 7],
    [
      [1, 5],
      [6, 12],
    ],
  ],
  [
    [8, 7],
    [
      [1, 8],
      [9, 12],
    ],
  ],
  [[0, 5], [[1, 5]]],
  [[12, 3], [[1, 12]]],
  [[0], []],
])('segments of %o months take the months %o', (months, expected) => {
  const spans = residencySpans(months.map((count) => ({ state: 'NY', months: count })));
  expect(spans.map(({ first, last }) => [first, last])).toStrictEqual(expected);
});

const [spring, restOfYear] = residencySpans([
  { state: 'NC', months: 4 },
  { state: 'NY', months: 8 },
]);
if (spring === undefined || restOfYear === undefined) throw new Error('two spans expected');

describe('a dated distribution belongs to its span', () => {
  const march = distribution({ federallyIncludedAmount: 12_000, distributionDate: '2026-03-10' });
  const year = {
    rows: [march, distribution({ federallyIncludedAmount: 6_000, grossDistribution: 9_000 })],
    qcdEvents: undefined,
    householdFacts: undefined,
    taxableSocialSecurity: 900,
  };
  const input = { ...singleIn2026, ordinaryIncome: 60_000, capitalGains: -3_000 };

  test.each([
    [
      spring,
      28_000,
      [march, { federallyIncludedAmount: 2_000, grossDistribution: 3_000 }],
      14 / 18,
    ],
    [restOfYear, 32_000, [{ federallyIncludedAmount: 4_000, grossDistribution: 6_000 }], 4 / 18],
  ])('$state', (span, ordinaryIncome, rows, retirementShare) => {
    const slice = allocateSplitYear(input, span, year);
    expect(slice.input.ordinaryIncome).toBeCloseTo(ordinaryIncome, 9);
    expect(slice.input.capitalGains).toBeCloseTo(-250 * span.months, 9);
    expect(slice.rows).toMatchObject(rows);
    expect(slice.retirementShare).toBeCloseTo(retirementShare, 9);
  });
});

test('a distribution dated in another year is spread over the months', () => {
  const row = distribution({ federallyIncludedAmount: 12_000, distributionDate: '2025-12-31' });
  const slice = allocateSplitYear(singleIn2026, spring, {
    rows: [row],
    qcdEvents: undefined,
    householdFacts: undefined,
    taxableSocialSecurity: 0,
  });
  expect(slice.rows).toMatchObject([{ federallyIncludedAmount: 4_000 }]);
});

test.each([
  ['began in July', [{ paidMonths: 6 }], 0],
  ['began in April', [{ paidMonths: 9 }], 1 / 9],
  ['are paid all year', [{}], 1 / 3],
  ['are of two people', [{}, { paidMonths: 6 }], 1 / 6],
  ['are unknown', [], 1 / 3],
])('benefits that %s', (_, recipients, share) => {
  const recipientSocialSecurity = recipients.map((facts, index) => ({
    ownerPersonId: `person-${index}`,
    grossSocialSecurity: 18_000,
    grossRailroadTier1: 0,
    ...facts,
  }));
  expect(socialSecurityShare(spring, { recipientSocialSecurity })).toBeCloseTo(share, 12);
});
