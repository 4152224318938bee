/*
 * Pins down how one line of a year's IRA movements shares out its untaxed basis in whole cents.
 * The line's total is rounded first; each entry then gets its share rounded down, and cents still
 * missing are handed out in schedule order. The tests also cover the ids and immutability of the
 * evidence and the input that is refused. A helper supplies a valid line, so that each case states
 * only what differs.
 */
import { describe, expect, test } from 'vitest';
import { asUsdCents } from '../../model/fieldKinds.ts';
import {
  type AnnualIraAllocationEntry,
  type AnnualIraBasisAllocationInput,
  type AnnualIraBasisRatio,
  allocateAnnualIraBasis,
} from './basisLineAllocation.ts';

const ratio = (numerator: number, denominator: number): AnnualIraBasisRatio => ({
  representation: 'exactMinorUnitRational',
  numeratorMinorUnits: asUsdCents(numerator),
  denominatorMinorUnits: asUsdCents(denominator),
  intermediateArithmetic: 'bigintRational',
});
/**
 * Both amounts must be literally 0 in this form; a case below shows that a denominator of 1 is
 * refused.
 */
const noRatio: AnnualIraBasisRatio = {
  ...ratio(0, 0),
  representation: 'notApplicableZeroDenominator',
  intermediateArithmetic: 'notApplicable',
};

/**
 * Allocates a line's basis. By default, its entries are 100 cents each and follow one another on
 * March 1.
 */
function allocate(
  entries: readonly Partial<AnnualIraAllocationEntry>[],
  changes: Partial<AnnualIraBasisAllocationInput> = {},
) {
  // The entry is spread last, so its own members win over the defaults. The default sequence
  // follows the position in the array, starting at 1.
  const full = entries.map((entry, index) => ({
    actionId: `action-${index}`,
    allocationId: 'whole',
    sourceAccountId: 'ira',
    scheduledDate: '2030-03-01',
    scheduledSequence: index + 1,
    grossAmount: 100,
    ...entry,
  }));
  // The gross defaults to the sum of the entries, which the allocation insists on. A test must
  // override it to make the two disagree.
  return allocateAnnualIraBasis({
    poolId: 'pool',
    taxYear: 2030,
    calculationScope: 'form8606Line7Distributions',
    annualBasisRatio: ratio(1, 3),
    annualGrossAmount: full.reduce((sum, { grossAmount }) => sum + grossAmount, 0),
    entries: full,
    ...changes,
  });
}

const basisByAction = (evidence: ReturnType<typeof allocate>) =>
  evidence.allocations.map((row) => [row.actionId, row.allocatedBasisAmount]);

// A third of 300 cents is 100, but a third of each 100 rounds down to 33, which makes 99. The cent
// that is missing goes to the first entry, which gets 34.
test('a cent that rounding down loses goes to the earliest entry', () => {
  const evidence = allocate([{}, {}, {}]);
  expect(evidence).toMatchObject({
    annualGrossAmount: 300,
    annualNontaxableBasisAmount: 100,
    annualTaxableAmount: 200,
  });
  // 100 × 1 divided by 3 is 33 with a remainder of 1, and that remainder is kept as the numerator.
  // The taxable part is what is left of the gross, 100 - 34 = 66.
  expect(evidence.allocations[0]).toEqual({
    actionId: 'action-0',
    allocationId: 'whole',
    sourceAccountId: 'ira',
    scheduledDate: '2030-03-01',
    scheduledSequence: 1,
    grossAmount: 100,
    baseFloorBasisMinorUnits: 33,
    allocatedBasisAmount: 34,
    taxableAmount: 66,
    fractionalBasisRemainderNumerator: 1,
    residualCentEligible: true,
    residualCentAwarded: 1,
  });
  expect(evidence.allocations.slice(1)).toMatchObject([
    { allocatedBasisAmount: 33, taxableAmount: 67, residualCentAwarded: 0 },
    { allocatedBasisAmount: 33, taxableAmount: 67, residualCentAwarded: 0 },
  ]);
});

// By code units 'Z' comes before 'a', where a comparison by locale would put it after. The undated
// entry comes last although its sequence is 1, and 'early' comes first although its sequence is 3:
// the date outweighs the sequence.
test('the order is that of dates, then sequences, then ids by code units', () => {
  const shared = { actionId: 'b', scheduledDate: '2030-12-31', scheduledSequence: 2 };
  const evidence = allocate([
    { actionId: 'undated', scheduledDate: null, scheduledSequence: 1 },
    { ...shared, allocationId: 'a' },
    { ...shared, allocationId: 'Z' },
    { actionId: 'c', scheduledDate: '2030-12-31', scheduledSequence: 1 },
    { actionId: 'early', scheduledDate: '2030-03-01', scheduledSequence: 3 },
  ]);
  expect(evidence.allocations.map((row) => `${row.actionId} ${row.allocationId}`)).toEqual([
    'early whole',
    'c whole',
    'b Z',
    'b a',
    'undated whole',
  ]);
});

// The total of a line is rounded to the nearest cent, with halves going up, unlike the shares of
// its entries. In the last case the product of gross and numerator is far beyond what a number can
// hold exactly, so ordinary arithmetic could miss the expected cent.
test.each([
  ['half a cent is rounded up', ratio(1, 2), [1], [1]],
  ['a third of a cent is dropped', ratio(1, 3), [1], [0]],
  ['without basis all is taxed', ratio(0, 7), [50, 51], [0, 0]],
  ['with nothing but basis, nothing is', ratio(7, 7), [50, 51], [50, 51]],
  ['an entry of nothing has no row', ratio(1, 3), [0, 100], [33]],
  ['a line of nothing needs no ratio', noRatio, [0], []],
  [
    'the largest amounts stay exact',
    ratio(Number.MAX_SAFE_INTEGER - 1, Number.MAX_SAFE_INTEGER),
    [Number.MAX_SAFE_INTEGER],
    [Number.MAX_SAFE_INTEGER - 1],
  ],
])('%s', (_, annualBasisRatio, gross, basis) => {
  const evidence = allocate(
    gross.map((grossAmount) => ({ grossAmount })),
    { annualBasisRatio },
  );
  expect(basisByAction(evidence).map(([, amount]) => amount)).toEqual(basis);
});

// The id is a hash that depends on the order of members in the code. Reordering them would change
// all ids.
test('the same facts have the same id for good', () => {
  // The second line has a gross of 0 and thus no rows, but it still gets an id of its own.
  expect([[{}], [{ grossAmount: 0 }]].map((line) => allocate(line).allocationEvidenceId)).toEqual([
    'annual-ira-basis-allocation:cea0e141d616c97e18b866a89b17e9f5655549615662d3d52de35c912c2fa70b',
    'annual-ira-basis-allocation:f6b3132cefd9cc64785c9574a15bb813db81615b6c5f0feeed288c82eb88299e',
  ]);
});

test('evidence cannot be changed, and has one id for the same facts in any order', () => {
  // The sequences are given here because the defaults follow the array. Without them, swapping the
  // two entries would change the schedule and so the facts.
  const first = { actionId: 'first', scheduledSequence: 1 };
  const second = { actionId: 'second', scheduledSequence: 2 };
  const evidence = allocate([first, second]);
  // Freezing an object does not reach the objects inside it, so the list and a row are checked
  // separately.
  expect(Object.isFrozen(evidence.allocations) && Object.isFrozen(evidence.allocations[0])).toBe(
    true,
  );
  expect(allocate([second, first])).toEqual(evidence);
  // A single cent more in one entry is enough to give another id.
  expect(allocate([second, { ...first, grossAmount: 101 }]).allocationEvidenceId).not.toBe(
    evidence.allocationEvidenceId,
  );
});

describe('refuses', () => {
  // Entries that spread this belong to one action. With default sequences, two of them stand at
  // positions 1 and 2, which breaks the rule of a shared position. The case of repeated identities
  // therefore sets both sequences to 1, so that nothing but the identity is at fault.
  const one = { actionId: 'one' };
  // The three dates fail for different reasons: the first lies in another year, February 30 does
  // not exist, and the last lacks its leading zeros.
  test.each<[string, Partial<AnnualIraAllocationEntry>[], Partial<AnnualIraBasisAllocationInput>]>([
    ['Annual IRA pool ID must not be blank', [], { poolId: ' ' }],
    ['Annual IRA allocation tax year must be a four-digit year', [], { taxYear: 10_000 }],
    [
      'An exact annual IRA basis ratio requires 0 <= numerator <= denominator',
      [],
      { annualBasisRatio: ratio(4, 3) },
    ],
    [
      'A not-applicable annual IRA ratio requires literal zero numerator and denominator',
      [],
      { annualBasisRatio: { ...noRatio, denominatorMinorUnits: asUsdCents(1) } },
    ],
    [
      'A zero-denominator annual IRA ratio cannot allocate positive gross',
      [{}],
      { annualBasisRatio: noRatio },
    ],
    [
      'Annual IRA allocation sequence must be a positive safe integer',
      [{ scheduledSequence: 0 }],
      {},
    ],
    ...['2031-01-01', '2030-02-30', '2030-3-1'].map(
      (scheduledDate): [string, Partial<AnnualIraAllocationEntry>[], object] => [
        'Annual IRA allocation date must be a canonical civil date in the tax year',
        [{ scheduledDate }],
        {},
      ],
    ),
    [
      'Annual IRA allocation identities must be unique',
      [
        { ...one, scheduledSequence: 1 },
        { ...one, scheduledSequence: 1 },
      ],
      {},
    ],
    [
      'Every allocation from one annual IRA action must share its schedule position',
      [one, { ...one, allocationId: 'other' }],
      {},
    ],
    [
      'Different annual IRA actions cannot occupy the same schedule position',
      [one, { scheduledSequence: 1 }],
      {},
    ],
    [
      'Annual IRA allocation entries must exactly equal the bound annual gross',
      [{}],
      { annualGrossAmount: 99 },
    ],
  ])('%s', (message, entries, changes) => {
    // An error object is compared by its whole message, while a plain string would also match a
    // part of one.
    expect(() => allocate(entries, changes)).toThrow(new RangeError(message));
  });
});
