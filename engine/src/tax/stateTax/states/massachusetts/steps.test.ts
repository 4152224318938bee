/*
 * Checks the Massachusetts retirement relief, income tax and personal exemption against the 2026
 * figures. The relief cases go through the state's full record, so they also cover how the basis
 * of an account is carried from row to row. Expected relief is a list: the amount subtracted, then
 * the codes of the warnings.
 */
import { describe, expect, test } from 'vitest';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import { inYear } from '../../records/byYear.ts';
import { recordOf, retirementRelief } from '../../testing/retirementRelief.ts';
import { distribution } from '../../testing/stateTaxYear.ts';
import { MASSACHUSETTS_EXEMPTIONS, MASSACHUSETTS_RATES } from './figures.ts';
import { massachusettsPersonalExemption, massachusettsTaxOnTaxableIncome } from './steps.ts';

/**
 * Contributory by default, so each case changes only the fact it is about.
 */
const statePension = (facts: Partial<RetirementDistributionFact>) =>
  distribution({
    sourceKind: 'stateLocalPublic',
    federallyIncludedAmount: 30_000,
    publicPlanContributory: true,
    ...facts,
  });
/**
 * Both rows share the account `ira` unless a case overrides it, which is what makes them draw on
 * one basis. Without a basis the key is left out, which stands for unknown and not for 0.
 */
const fromIra = (federallyIncludedAmount: number, knownPreviouslyTaxedBasis?: number) =>
  distribution({
    accountId: 'ira',
    federallyIncludedAmount,
    ...(knownPreviouslyTaxedBasis !== undefined && { knownPreviouslyTaxedBasis }),
  });
/**
 * A pension that may be exempt and a public source of unknown kind give the same warning code, so
 * one expectation serves both.
 */
const unproven = [0, 'ma-public-reciprocity-unknown'];

describe('Massachusetts leaves untaxed', () => {
  test.each([
    [
      'a contributory federal pension',
      [statePension({ sourceKind: 'federalCivilService' })],
      [30_000],
    ],
    ['its own', [statePension({ priorTaxState: 'MA' })], [30_000]],
    [
      'that of a state which does the same',
      [statePension({ reciprocitySatisfied: 'true' })],
      [30_000],
    ],
    ['no other state’s', [statePension({ reciprocitySatisfied: 'false' })], [0]],
    ['none that is not contributory', [statePension({ publicPlanContributory: false })], [0]],
    ['none that may be either', [statePension({ reciprocitySatisfied: 'unknown' })], unproven],
    ['none of unknown source', [statePension({ sourceKind: 'unknownPublic' })], unproven],
    ['military pay', [statePension({ sourceKind: 'militarySurvivor' })], [30_000]],
    ['an IRA’s basis once', [fromIra(6_000, 10_000), fromIra(8_000, 10_000)], [10_000]],
    [
      'a basis that somebody knows',
      [fromIra(6_000), { ...fromIra(8_000, 5_000), accountId: 'other' }],
      [5_000, 'ma-basis-unknown'],
    ],
  ])('%s', (_, rows, expected) => {
    // For the shared basis of 10,000, the first row recovers 6,000 and the second only the 4,000
    // left, not its full 8,000. Where one account's basis is unknown, the other account still
    // recovers its 5,000.
    expect(retirementRelief(recordOf('MA'), rows)).toStrictEqual(expected);
  });
});

// M.G.L. c. 62, § 4: 5 %, and 4 % more above 1,107,750.
test.each([
  [-10_000, 0],
  [100_000, 5_000],
  [1_207_750, 64_387.5],
])('Massachusetts takes of %d a tax of %d', (taxableIncome, tax) => {
  // For 1,207,750 the base is 60,387.50 and the surtax on the 100,000 above the threshold is
  // 4,000, together 64,387.50.
  const rates = inYear(MASSACHUSETTS_RATES, 2026);
  expect(massachusettsTaxOnTaxableIncome(taxableIncome, rates)).toBeCloseTo(tax, 9);
});

// A surviving spouse gets the joint 8,800 plus 700, and a separate filer the single 4,400 plus
// 700.
test.each([
  ['qualifyingSurvivingSpouse', 1, 9_500],
  ['headOfHousehold', 0, 6_800],
  ['marriedFilingSeparately', 1, 5_100],
] as const)('the exemption of a %s filer, %d of 65 or older', (filingStatus, aged, exemption) => {
  expect(
    massachusettsPersonalExemption(inYear(MASSACHUSETTS_EXEMPTIONS, 2026), filingStatus, aged),
  ).toBe(exemption);
});
