/*
 * Checks how basis limits the capacity of a pool of 1,000, that its evidence id is stable, and
 * that reused evidence is refused.
 */
import { expect, test } from 'vitest';
import { buildAnnualOwnedNonRothIraPoolCapacity } from './ownedIraPoolCapacity.ts';
import { ownedIraYearInput } from './testing/ownedIraYearInput.ts';

const poolWith = (openingBasisAmount: number) =>
  ownedIraYearInput({ balances: { sep: 400, ira: 600 }, facts: { openingBasisAmount } });

// In the last row the basis exceeds the balance: the effective part is capped at 1,000 and nothing
// is left over, while the numerator still shows 1,500.
test.each([
  [0, 0, 1_000],
  [300, 300, 700],
  [1_500, 1_000, 0],
])(
  'of 1,000 with a basis of %d, %d were taxed before and %d were not',
  (basis, effective, rest) => {
    expect(buildAnnualOwnedNonRothIraPoolCapacity(poolWith(basis))).toMatchObject({
      accountIds: ['ira', 'sep'],
      form8606BaseDenominatorAmount: 1_000,
      basisNumeratorAmount: basis,
      form8606BaseEffectiveBasisAmount: effective,
      form8606BaseOtherwiseTaxableAmount: rest,
    });
  },
);

test('the same facts have the same id for good', () => {
  // The id is a hash over ordered values, so reordering, adding or removing a hashed member
  // changes it and fails here.
  expect(buildAnnualOwnedNonRothIraPoolCapacity(poolWith(300)).capacityEvidenceId).toBe(
    'annual-owned-non-roth-ira-pool-capacity:5f5173c828555bbc553f00642df64be74cc8697c7d3d3e0240d6fd7fc7d2a724',
  );
});

test('one piece of evidence cannot prove two things', () => {
  const input = poolWith(300);
  // Each change reuses an id that already belongs to the evidence of a pool member.
  for (const change of [
    { completePoolEvidence: { ...input.completePoolEvidence, evidenceId: 'sep-ownership' } },
    { annualBasisRecordEvidenceId: 'ira-classification' },
  ]) {
    expect(() => buildAnnualOwnedNonRothIraPoolCapacity({ ...input, ...change })).toThrow(
      new RangeError('Annual IRA pool evidence IDs must be unique across evidence roles'),
    );
  }
});
