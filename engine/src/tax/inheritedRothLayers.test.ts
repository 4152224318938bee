/*
 * These tests run inherited Roth distributions through the evaluation, each case changing a few
 * fields of one shared set of facts. They cover the order in which contributions and conversions
 * are used up before the five years have passed, and the tax-free result afterwards. The rest
 * checks the refusals, the basis handed to a spouse, and how the layer helper treats empty layers.
 */
import { describe, expect, test } from 'vitest';
import {
  consumeConversionLayersFifo,
  evaluateInheritedRothDistributionTaxCharacter,
  type InheritedRothDistribution,
  type InheritedRothFacts,
} from './inheritedRothLayers.ts';

/**
 * Of these 5,000, 4,000 were taxed at conversion. With the second layer and the contributions,
 * 18,000 can come out before any income arises.
 */
const first = { conversionTaxYear: 2019, remainingAmount: 5_000, taxableAmount: 4_000 };
const second = { conversionTaxYear: 2021, remainingAmount: 3_000, taxableAmount: 3_000 };
/**
 * Counting from 2020, a distribution in 2024 is still too early and one in 2025 qualifies.
 */
const facts: InheritedRothFacts = {
  beneficiaryId: 'ann',
  decedentId: 'mother',
  decedentFirstRothContributionTaxYear: 2020,
  remainingRegularContributionBasis: 10_000,
  conversionLayers: [first, second],
  priorDistributionsConsumedAmount: 100,
  basisAsOfDate: '2024-01-31',
};
const characterOf = (
  changes: Partial<InheritedRothFacts>,
  distribution: Partial<Omit<InheritedRothDistribution, 'facts'>> = {},
) =>
  evaluateInheritedRothDistributionTaxCharacter({
    facts: { ...facts, ...changes },
    distributionCalendarYear: 2024,
    distributionAmount: 12_000,
    spouseOwnerTreatmentBegun: false,
    ...distribution,
  });
const untaxed = {
  status: 'characterized',
  ordinaryIncome: 0,
  earlyDistributionAdditionalTax: 0,
  ownerRothBasisHandoff: null,
};

describe('before the five years have passed', () => {
  test('contributions come out first, then the oldest conversion, its taxed part ahead', () => {
    // The 12,000 use up the 10,000 of contributions and take 2,000 from the 2019 layer, all from
    // its taxed part: 4,000 becomes 2,000. The running total grows from 100 to 12,100.
    expect(characterOf({})).toStrictEqual({
      ...untaxed,
      qualified: false,
      remainingRegularContributionBasis: 0,
      conversionLayers: [{ ...first, remainingAmount: 3_000, taxableAmount: 2_000 }, second],
      priorDistributionsConsumedAmount: 12_100,
    });
  });

  test('what goes beyond them is income', () => {
    // 10,000 go beyond the contributions, the layers cover 8,000, and 2,000 remain as income.
    expect(characterOf({}, { distributionAmount: 20_000 })).toMatchObject({
      ordinaryIncome: 2_000,
      conversionLayers: [],
      priorDistributionsConsumedAmount: 20_100,
    });
  });
});

// The year is compared before an unknown basis is refused, so the basis passes through as it is
// and only the running total grows.
test('after them nothing is taxed or used up, whatever is unknown', () => {
  const remainingRegularContributionBasis = 'unknown';
  expect(
    characterOf({ remainingRegularContributionBasis }, { distributionCalendarYear: 2025 }),
  ).toStrictEqual({
    ...untaxed,
    qualified: true,
    remainingRegularContributionBasis,
    conversionLayers: [first, second],
    priorDistributionsConsumedAmount: 12_100,
  });
});

// Unknown values pass the consistency check, which is why they get a reason of their own. Two
// layers of 2021 fail because each year must be later than the one before.
test.each<[string, Partial<InheritedRothFacts>, string]>([
  [
    'an unknown first year',
    { decedentFirstRothContributionTaxYear: 'unknown' },
    'unknownClockOrBasis',
  ],
  ['an unknown basis', { remainingRegularContributionBasis: 'unknown' }, 'unknownClockOrBasis'],
  ['unknown conversions', { conversionLayers: 'unknown' }, 'unknownClockOrBasis'],
  [
    'conversions out of order',
    { conversionLayers: [second, first] },
    'inconsistentOrNegativeBasis',
  ],
  [
    'two conversions of a year',
    { conversionLayers: [second, second] },
    'inconsistentOrNegativeBasis',
  ],
  [
    'more taxed than is left',
    { conversionLayers: [{ ...first, taxableAmount: 5_001 }] },
    'inconsistentOrNegativeBasis',
  ],
  ['a negative past', { priorDistributionsConsumedAmount: -1 }, 'inconsistentOrNegativeBasis'],
  ['a day that no calendar has', { basisAsOfDate: '2023-02-29' }, 'inconsistentOrNegativeBasis'],
])('%s is not characterized', (_, changes, reason) => {
  // The amounts are null rather than 0, so a refusal cannot be mistaken for a tax-free payment.
  expect(characterOf(changes)).toStrictEqual({
    status: 'unsupported',
    reason,
    ordinaryIncome: null,
    earlyDistributionAdditionalTax: null,
    ownerRothBasisHandoff: null,
  });
});

// The spouse's choice is examined before the distribution, so the 12,000 are not deducted from the
// basis handed over.
test('a spouse who treats the account as their own takes over the basis, if it is known', () => {
  const treatment = { spouseOwnerTreatmentBegun: true };
  expect(characterOf({}, treatment)).toMatchObject({
    reason: 'spouseOwnerTreatmentUsesOwnerRules',
    ownerRothBasisHandoff: {
      contributionBasis: 10_000,
      conversionLayers: [
        { year: 2019, amount: 5_000, taxableAmount: 4_000 },
        { year: 2021, amount: 3_000, taxableAmount: 3_000 },
      ],
    },
  });
  // One unknown part blocks the whole handoff, even though the contributions are known.
  expect(characterOf({ conversionLayers: 'unknown' }, treatment)).toMatchObject({
    reason: 'unknownClockOrBasis',
    ownerRothBasisHandoff: null,
  });
});

test('an empty layer is dropped only on the way to a later one', () => {
  const empty = { conversionTaxYear: 2018, remainingAmount: 0, taxableAmount: 0 };
  // With nothing to consume, each layer is kept as it stands. To consume 5,000, the loop passes
  // the empty layer, takes 0 from it and drops it as used up.
  expect(consumeConversionLayersFifo([empty, first], 0).remainingLayers).toStrictEqual([
    empty,
    first,
  ]);
  expect(consumeConversionLayersFifo([empty, first], 5_000)).toStrictEqual({
    remainingLayers: [],
    consumed: 5_000,
  });
});
