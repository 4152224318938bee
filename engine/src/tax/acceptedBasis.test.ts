/*
 * Checks how basis passes from one accepted tax year to the next, for pensions, HSAs and New
 * Jersey IRAs. The `apply…` functions get snapshots that are written out here or made by the
 * `commit…` functions. Most cases vary one shared pool, so each shows what a single change does to
 * the result.
 */
import { describe, expect, test } from 'vitest';
import {
  type AcceptedBasisSnapshot,
  applyAcceptedHsaBasisToYearFacts,
  applyAcceptedNjIraBasisToYearFacts,
  applyAcceptedPensionBasisToYearFacts,
  commitAcceptedHsaBasis,
  commitAcceptedNjIraBasis,
  commitAcceptedPensionBasis,
  withUntouchedPensionBasis,
} from './acceptedBasis.ts';
import { hsaAccountYearFactsForYear, type NjIraOwnerPool } from './hsaAndNjIraYearFacts.ts';
import { knownAmount, unknownAmount } from './knownMoney.ts';
import { characterizePensionDistribution } from './retirementDistributionFacts.ts';
import type { StateBasisPool } from './taxComputation.ts';
import { coupleWithStateFacts } from './testing/coupleWithStateFacts.ts';

/**
 * The figures add up: 100 less 30 leaves 70. `basisAdded` is absent, which counts as 0 for a
 * pension.
 */
const pensionPool: StateBasisPool = {
  state: 'ma',
  accountId: 'pension',
  ownerPersonId: 'ann',
  kind: 'pension',
  status: 'complete',
  openingBasis: 100,
  basisConsumed: 30,
  closingBasis: 70,
};
/**
 * The stored basis of 500 differs from every closing basis below, so a result shows where it came
 * from.
 */
const { fact } = characterizePensionDistribution({
  account: { id: 'pension', stateEligibility: { knownPreviouslyTaxedBasis: 500 } },
  sourceOwnerPersonId: 'ann',
  payeePersonId: 'ann',
  federallyIncludedAmount: 24_000,
  recipientAgeYears: 66,
});
/**
 * An unknown basis is a missing property, not one set to undefined, and `toStrictEqual` tells the
 * two apart.
 */
const { knownPreviouslyTaxedBasis: _, ...factWithoutBasis } = fact;

describe('the basis of a pension in 2030', () => {
  const complete = { ...pensionPool, taxYear: 2029 };
  // The closing basis of 70 is still there, so the status alone has to make the basis unknown.
  const incomplete = { ...pensionPool, status: 'incomplete', taxYear: 2029 } as const;

  // The last column is the expected basis, undefined if unknown. A snapshot of 2030 is not earlier
  // than 2030, so the stored 500 stays. One of 2028 alone is earlier but leaves a gap, so the
  // basis becomes unknown instead of falling back to 500.
  test.each<[string, AcceptedBasisSnapshot[], number | undefined]>([
    ['is what is stored before any year was accepted', [{ ...complete, taxYear: 2030 }], 500],
    ['is what is stored when only another pension was', [{ ...complete, accountId: 'other' }], 500],
    ['is what 2029 left', [complete, { ...complete, taxYear: 2028, closingBasis: 1 }], 70],
    ['is unknown after a year without the pool', [{ ...complete, taxYear: 2028 }], undefined],
    [
      'is unknown after an incomplete year',
      [{ ...complete, taxYear: 2028 }, incomplete],
      undefined,
    ],
  ])('%s', (_, snapshots, basis) => {
    expect(applyAcceptedPensionBasisToYearFacts([fact], 'MA', 2030, snapshots)).toStrictEqual([
      basis === undefined
        ? factWithoutBasis
        : { ...factWithoutBasis, knownPreviouslyTaxedBasis: basis },
    ]);
  });

  test('is what the owner left, once a survivor is paid', () => {
    // Only the owner changes. The source owner is still Ann, and her pool is looked up when Ben
    // has none.
    const toSurvivor = { ...fact, ownerPersonId: 'ben' };
    const basisIn = (year: number, snapshots: AcceptedBasisSnapshot[]) =>
      applyAcceptedPensionBasisToYearFacts([toSurvivor], 'MA', year, snapshots)?.[0]
        ?.knownPreviouslyTaxedBasis;
    expect(basisIn(2030, [complete])).toBe(70);
    // Ben's own pool must win in 2031. Ann's is then two years old and would make the basis
    // unknown.
    const survivors = { ...complete, ownerPersonId: 'ben', taxYear: 2030, closingBasis: 40 };
    expect(basisIn(2031, [complete, survivors])).toBe(40);
  });

  test('is what is stored in a state that keeps none', () => {
    // This pool would match in owner, account and year, but NY has no pension pool kind, so the
    // snapshots are not consulted.
    const snapshots = [{ ...complete, state: 'NY' }];
    expect(applyAcceptedPensionBasisToYearFacts([fact], 'NY', 2030, snapshots)).toStrictEqual([
      fact,
    ]);
    expect(applyAcceptedPensionBasisToYearFacts(undefined, 'MA', 2030, [complete])).toBeUndefined();
  });
});

describe('a year is committed', () => {
  const identity = { state: 'ma', accountId: 'pension', ownerPersonId: 'ann', kind: 'pension' };
  // A pool that is not accepted keeps its identity but loses all its amounts, so no wrong figure
  // can be carried on.
  const withheld = { ...identity, status: 'incomplete', taxYear: 2030 };

  // The tolerance is 0.000001: a difference of 0.0000005 passes, one of 0.01 does not. In the
  // third case 100 less 110 does equal -10, but negative amounts are refused. In the last, `ma`
  // and `MA` are the same state, and the later pool takes the place of the first.
  test.each<[string, StateBasisPool[], object[]]>([
    [
      'as it adds up',
      [{ ...pensionPool, closingBasis: 70.000_000_5 }],
      [{ ...pensionPool, closingBasis: 70.000_000_5, taxYear: 2030 }],
    ],
    ['without amounts that do not', [{ ...pensionPool, closingBasis: 70.01 }], [withheld]],
    [
      'without negative amounts',
      [{ ...pensionPool, basisConsumed: 110, closingBasis: -10 }],
      [withheld],
    ],
    [
      'without the amounts of a pool that comes twice',
      [pensionPool, { ...pensionPool, state: 'MA' }],
      [{ ...withheld, state: 'MA' }],
    ],
  ])('%s', (_, pensionBasisPools, snapshots) => {
    expect(commitAcceptedPensionBasis(2030, { pensionBasisPools }, [])).toStrictEqual(snapshots);
  });

  test('again in place of what it said before', () => {
    const earlier = { ...pensionPool, taxYear: 2029 };
    const before = commitAcceptedPensionBasis(2030, { pensionBasisPools: [pensionPool] }, [
      earlier,
    ]);
    expect(before).toHaveLength(2);
    // A result without pools still clears what 2030 held, and leaves 2029 alone.
    expect(commitAcceptedPensionBasis(2030, {}, before)).toStrictEqual([earlier]);
  });
});

test('an account keeps its basis through years in which its state taxed nothing of it', () => {
  // The first account paid nothing and keeps its 70. The second paid, so its 70 is not carried
  // over. The third paid too, but a basis of 0 cannot be used up.
  const left = [
    { ...pensionPool, taxYear: 2029 },
    { ...pensionPool, accountId: 'paid elsewhere', taxYear: 2029 },
    { ...pensionPool, accountId: 'without basis', closingBasis: 0, taxYear: 2029 },
  ];
  const paid = [{ accountId: 'paid elsewhere' }, { accountId: 'without basis' }];
  // The result also contains the snapshots of 2029, so only the new ones are kept here.
  const kept = withUntouchedPensionBasis(2030, paid, left).filter(
    ({ taxYear }) => taxYear === 2030,
  );
  expect(kept.map(({ accountId, closingBasis }) => [accountId, closingBasis])).toEqual([
    ['pension', 70],
    ['without basis', 0],
  ]);
});

test('an HSA keeps the basis of its state, with what the year added', () => {
  // The kind is removed because HSA pools are looked up without one, and a pool with a kind would
  // not match.
  const { kind: _, ...pool } = { ...pensionPool, state: 'ca', accountId: 'hsa', closingBasis: 95 };
  const hsa = { accountId: 'hsa', ownerPersonId: 'ann', federalHsaDeduction: 0 };
  const facts = hsaAccountYearFactsForYear(coupleWithStateFacts(), 2030, 'CA', [hsa]);
  const basisAfter = (hsaPool: StateBasisPool) =>
    applyAcceptedHsaBasisToYearFacts(
      facts,
      'CA',
      2030,
      commitAcceptedHsaBasis(2029, { hsaBasisPools: [hsaPool] }, []),
    )?.[0]?.stateBasisBeforeYear;
  // 100 plus 25 less 30 is 95.
  expect(basisAfter({ ...pool, basisAdded: 25 })).toStrictEqual(knownAmount(95));
  // Here 100 less 30 is 70, but an HSA pool must state `basisAdded`. Without it the pool is
  // committed as incomplete.
  expect(basisAfter({ ...pool, closingBasis: 70 })).toStrictEqual(unknownAmount());
});

describe("an owner's New Jersey basis", () => {
  // The stored 9,999 can't result from the other figures, so it shows whether the stored value was
  // replaced.
  const pool: NjIraOwnerPool = {
    ownerPersonId: 'ann',
    december31IraValue: 90_000,
    allAnnualDistributions: 4_000,
    unrecoveredNjTaxedContributions: knownAmount(9_999),
    annualInputsComplete: true,
  };
  const left: StateBasisPool = {
    state: 'NJ',
    ownerPersonId: 'ann',
    status: 'complete',
    openingBasis: 5_500,
    basisConsumed: 500,
    closingBasis: 5_000,
  };
  const snapshots = commitAcceptedNjIraBasis(2029, { njIraBasisPools: [left] }, []);
  const added = { ownerPersonId: 'ann', amount: knownAmount(1_000) };

  // In the first case, 5,000 left from 2029 plus 1,000 added makes 6,000. An empty list of
  // additions does not count as 0.
  test.each([
    ['grows by what the year adds', {}, [added], knownAmount(6_000)],
    ['is unknown when no addition is told', {}, [], unknownAmount()],
    ['is unknown when two are', {}, [added, added], unknownAmount()],
    [
      'is unknown with an unknown addition',
      {},
      [{ ...added, amount: unknownAmount() }],
      unknownAmount(),
    ],
    [
      'is unknown in a pool with missing figures',
      { annualInputsComplete: false },
      [added],
      unknownAmount(),
    ],
  ])('%s', (_, changes, additions, basis) => {
    const pools = [{ ...pool, ...changes }];
    expect(applyAcceptedNjIraBasisToYearFacts(pools, 2030, snapshots, additions)).toStrictEqual([
      { ...pool, ...changes, unrecoveredNjTaxedContributions: basis },
    ]);
  });

  test('stays as stored before any year was accepted', () => {
    // The only snapshot is of 2029 itself, not of an earlier year, so the pool is returned as it
    // is and the addition is ignored.
    expect(applyAcceptedNjIraBasisToYearFacts([pool], 2029, snapshots, [added])).toStrictEqual([
      pool,
    ]);
  });
});
