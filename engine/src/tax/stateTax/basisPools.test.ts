/*
 * Checks how payments use up basis that a state has already taxed, which payments a state's rule
 * admits, and when a pool is incomplete. `paid` puts its payments on one account with a basis of
 * 5,000, so a case states only what differs.
 */
import { expect, test } from 'vitest';
import { knownAmount } from '../knownMoney.ts';
import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import { njIraBasisPools, pensionBasisPools } from './basisPools.ts';
import { distribution } from './testing/stateTaxYear.ts';

const paid = (federallyIncludedAmount: number, facts: Partial<RetirementDistributionFact> = {}) =>
  distribution({
    accountId: 'ira',
    federallyIncludedAmount,
    knownPreviouslyTaxedBasis: 5_000,
    ...facts,
  });

test('two distributions of one account use up one basis', () => {
  // Both payments state the 5,000, but it counts once: the first uses 3,000, and the second only
  // the 2,000 that are left.
  expect(pensionBasisPools('MA', [paid(3_000), paid(4_000)])).toEqual([
    {
      state: 'MA',
      accountId: 'ira',
      ownerPersonId: 'ann',
      kind: 'pension',
      status: 'complete',
      openingBasis: 5_000,
      basisConsumed: 5_000,
      closingBasis: 0,
    },
  ]);
});

// An empty list means that the state has a rule but the payment is not eligible. Undefined means
// that the state has no rule.
test.each<[string, string, Partial<RetirementDistributionFact>, string[] | undefined]>([
  ['a plan that New Jersey taxed', 'VA', { priorTaxState: 'NJ' }, ['complete']],
  ['a plan that Virginia taxed', 'VA', { priorTaxState: 'VA' }, []],
  ['Virginia’s own system', 'VA', { priorTaxState: 'NJ', planSystemCode: 'VRS' }, []],
  ['a 401(a) plan in Utah', 'UT', { qualifiedPlanType: '401a' }, ['complete']],
  ['a 401(k) plan in Utah', 'UT', { qualifiedPlanType: '401k' }, []],
  ['an invalid basis', 'MA', { knownPreviouslyTaxedBasis: -1 }, ['incomplete']],
  ['a state without such pools', 'TX', {}, undefined],
])('%s', (_, state, facts, expected) => {
  const pools = pensionBasisPools(state, [paid(1_000, facts)]);
  expect(pools?.map(({ status }) => status)).toEqual(expected);
});

test('New Jersey carries on the contributions that no distribution has recovered', () => {
  const pool = {
    ownerPersonId: 'ann',
    december31IraValue: 180_000,
    allAnnualDistributions: 20_000,
    unrecoveredNjTaxedContributions: knownAmount(20_000),
  };
  const identity = { state: 'NJ', ownerPersonId: 'ann' };
  // The 2,000 are 20,000 × 20,000 / (180,000 + 20,000), the distributions' share of the value
  // before they were paid. The second pool has incomplete inputs and so reports no amounts.
  expect(njIraBasisPools('NJ', [pool, { ...pool, annualInputsComplete: false }])).toEqual([
    {
      ...identity,
      status: 'complete',
      openingBasis: 20_000,
      basisConsumed: 2_000,
      closingBasis: 18_000,
    },
    { ...identity, status: 'incomplete' },
  ]);
});
