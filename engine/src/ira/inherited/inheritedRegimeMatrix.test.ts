/*
 * Checks that refusals own their citations and that refusal keys and rows lead to the expected
 * result codes.
 */
import { expect, test } from 'vitest';
import {
  CITATIONS,
  citationsOf,
  inheritedIraRefusalCode,
  type RefusalKey,
  refusal,
} from './inheritedRegimeMatrix.ts';

test('a refusal cites a copy of its row, or the law that it is given', () => {
  const { citations } = refusal('needs-review', 'X3', 'No schedule.');
  // The cast lifts `readonly`, so that the push would reach `CITATIONS.X3` if the array were
  // shared.
  (citations as string[]).push('changed');
  expect(CITATIONS.X3).toEqual(['Treas. Reg. §1.401(a)(9)-4(f)']);
  expect(citationsOf('X3')).toEqual(CITATIONS.X3);
  expect(refusal('needs-review', 'X3', 'No schedule.', ['IRC §408']).citations).toEqual([
    'IRC §408',
  ]);
});

test.each([
  ['legacy-planning-approximation', 'X1', undefined],
  ['needs-review', 'X3', 'needs-review'],
  ['unsupported', 'X2', 'successor-beneficiary'],
  ['unsupported', 'X3', 'entity-beneficiary'],
  ['unsupported', 'X4', 'multiple-beneficiaries'],
  ['unsupported', 'X5', 'employer-plan'],
  ['unsupported', 'X1', 'needs-review'],
] as const)('%s on %s is shown as %s', (refusalKey, row, code) => {
  // Row X1 has no entry among the unsupported codes, so the last case falls back to
  // `needs-review`.
  expect(inheritedIraRefusalCode({ refusal: refusalKey, row })).toBe(code);
});

test('an unknown refusal has no code', () => {
  // The cast forces in a key that the type rules out, which reaches the throwing default branch.
  expect(() => inheritedIraRefusalCode({ refusal: 'postponed' as RefusalKey, row: 'X5' })).toThrow(
    'Unhandled inherited-IRA refusal key: "postponed"',
  );
});
