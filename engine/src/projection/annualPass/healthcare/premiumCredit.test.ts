/*
 * Checks the credit's calculation from the expected percentage through the household's income to
 * the monthly premiums. The expected amounts depend on the figures for 2026, so they change with
 * that year's parameters.
 */
import { expect, test } from 'vitest';
import { acaParametersForCoverageYear } from '../../../params/lookups.ts';
import {
  acaApplicablePct,
  acaEconomicPremiumByMonth,
  acaWholeFplPct,
  buildAcaHouseholdMagi,
} from './premiumCredit.ts';

const parameters = acaParametersForCoverageYear(2026).params;
const monthly = (premium: number, months = 12) =>
  Array.from({ length: 12 }, (_, month) => (month < months ? premium : 0));

// Between 132 and 133 the percentage jumps, while 140 is interpolated. It stays at 9.96 beyond
// 400, because the cliff is applied in `acaEconomicPremiumByMonth` and not here.
test.each([
  [120, 2.1],
  [132, 2.1],
  [133, 3.14],
  [140, 3.57],
  [236, 7.92],
  [400, 9.96],
  [500, 9.96],
])('at %d %% of the poverty line, %d %% of income go into premiums', (fplPct, applicablePct) => {
  expect(acaApplicablePct(parameters, fplPct)).toBe(applicablePct);
});

test('only whole percents count, and rounding takes none away', () => {
  expect([236.99, 399.999_999_999_9].map(acaWholeFplPct)).toEqual([236, 400]);
});

// The couple is at 236 whole percent, so it is expected to pay 7.92% of 50,000, which is 3,960 or
// 330 a month. A benchmark of 1,500 leaves 1,170 a month: 14,040 for twelve months and 12,870 for
// eleven. In the last case the premium of 1,000 is the cap.
test.each([
  ['twelve months', monthly(1_200), monthly(1_500), 14_040],
  ['a month without a benchmark', monthly(1_200), monthly(1_500, 11), 12_870],
  ['a month without coverage', monthly(1_200, 11), monthly(1_500), 12_870],
  ['a benchmark above the premium', monthly(1_000), monthly(1_500), 12_000],
])('for %s, a couple with 50,000 is credited', (_, enrollment, benchmark, credit) => {
  const quote = acaEconomicPremiumByMonth(parameters, 2, 50_000, enrollment, benchmark);
  expect(quote.credit).toBeCloseTo(credit, 6);
  expect(quote.netAnnualPremium).toBeCloseTo(quote.grossEnrollmentPremium - credit, 6);
});

// The limit itself still earns a credit: 62,600 is exactly four times 15,650, and one more loses
// it.
test.each([
  [62_600, false, false],
  [62_601, true, false],
  [15_649, false, true],
])('an income of %d is over the cliff: %s, too low: %s', (magi, overCliff, belowFloor) => {
  const quote = acaEconomicPremiumByMonth(parameters, 1, magi, monthly(900), monthly(900));
  expect(quote).toMatchObject({ overCliff, belowEligibilityFloor: belowFloor });
  expect(quote.credit > 0).toBe(!overCliff && !belowFloor);
});

const known = (amount: number) => ({ state: 'known', amount }) as const;
const income = {
  federalAgi: -3_000,
  grossSocialSecurity: 10_000,
  taxableSocialSecurity: 0,
  taxExemptInterest: { state: 'notApplicable', amount: null },
  foreignExclusionAddback: known(0),
  dependents: [],
} as const;
const dependent = (requiredToFile: 'required' | 'notRequired' | 'unknown') => ({
  dependents: [{ personId: 'kim', requiredToFile, magi: 5_000 }],
});

// The base is -3,000 + 10,000 = 7,000, and a child's 5,000 makes it 12,000. A loss of 20,000 would
// give -10,000, which becomes 0.
test.each([
  ['a loss offsets untaxed benefits', {}, 7_000],
  ['but never below nothing', { federalAgi: -20_000 }, 0],
  ['a child who must file counts', dependent('required'), 12_000],
  ['one who need not does not', dependent('notRequired'), 7_000],
  ['and where nobody knows, there is no answer', dependent('unknown'), null],
  ['nor without the interest', { taxExemptInterest: { state: 'unknown', amount: null } }, null],
] as const)('%s', (_, change, magi) => {
  expect(buildAcaHouseholdMagi({ ...income, ...change }).magi).toBe(magi);
});
