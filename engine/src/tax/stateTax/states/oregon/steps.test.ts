import { expect, test } from 'vitest';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import type { StateHouseholdFacts } from '../../../stateHouseholdFacts.ts';
import { distribution } from '../../testing/stateTaxYear.ts';
import { oregonRetirementCredit } from './steps.ts';

const householdFacts: StateHouseholdFacts = {
  stateFilingStatus: 'single',
  oregonHouseholdIncome: 16_000,
  householdGrossSocialSecurity: 2_000,
  householdGrossRailroadBenefits: 0,
};
const pension = (facts: Partial<RetirementDistributionFact> = {}) =>
  distribution({ federallyIncludedAmount: 6_000, ...facts });

// ORS 316.157: 9 % of at most 7,500, less Social Security and income above 15,000.
test.each<[string, RetirementDistributionFact[], StateHouseholdFacts, number, (number | string)[]]>(
  [
    ['a pension within the ceiling', [pension()], {}, 1_000, [405]],
    ['a credit above the tax', [pension()], {}, 100, [100]],
    ['a recipient under 62', [pension({ recipientAgeYears: 61 })], {}, 1_000, [0]],
    [
      'an unknown source beside a pension',
      [pension(), pension({ sourceKind: 'unknownPrivate' })],
      {},
      1_000,
      [405, 'or-pension-source-unknown'],
    ],
    [
      'unknown facts, in the order of the payments',
      [pension({ recipientAgeKnown: false }), pension({ sourceKind: 'unknownPublic' })],
      {},
      1_000,
      [0, 'or-pension-recipient-age-unknown', 'or-pension-source-unknown'],
    ],
    [
      'an unknown age',
      [pension({ recipientAgeKnown: false })],
      {},
      1_000,
      [0, 'or-pension-recipient-age-unknown'],
    ],
  ],
)('%s', (_, retirementDistributions, facts, tax, expected) => {
  const options = { retirementDistributions, householdFacts: { ...householdFacts, ...facts } };
  const { taxCredit, warnings } = oregonRetirementCredit(2026, options, tax);
  expect([taxCredit, ...warnings.map(({ code }) => code)]).toEqual(expected);
});

test('facts are missing only where somebody may have a claim', () => {
  const creditOf = (recipientAgeYears: number, year = 2026) =>
    oregonRetirementCredit(
      year,
      { retirementDistributions: [pension({ recipientAgeYears })], householdFacts: {} },
      1_000,
    ).warnings.map(({ code }) => code);
  expect(creditOf(61)).toEqual([]);
  expect(creditOf(62)).toEqual(['or-retirement-credit-incomplete']);
  // The credit ends with 2031.
  expect(creditOf(62, 2032)).toEqual([]);
});
