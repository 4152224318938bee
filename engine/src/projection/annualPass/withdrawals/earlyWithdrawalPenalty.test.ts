/*
 * Checks the penalty rates on both sides of the ages at which they change, for accounts, employer
 * plans and HSAs.
 */
import { expect, test } from 'vitest';
import type { TraditionalAccount } from '../../../model/balanceAccounts.ts';
import {
  hsaNonQualifiedPenaltyRate,
  traditionalWithdrawalPenaltyRate,
} from './earlyWithdrawalPenalty.ts';

// Both the age of leaving and the present age count: whoever left at 54 still pays at 56, and
// whoever has yet to reach a retirement age of 55 pays at 54.
test.each([
  ['ira', 59, 55, 0.1],
  ['ira', 60, null, 0],
  ['employer', 56, 55, 0],
  ['employer', 54, 55, 0.1],
  ['employer', 56, 54, 0.1],
  ['employer', 56, null, 0.1],
] as const)('money out of an %s at %d, retired at %s, costs %d', (kind, age, retired, rate) => {
  const context = { ownerAgeAttained: age, ownerRetirementAge: retired };
  expect(traditionalWithdrawalPenaltyRate({ kind }, context)).toBe(rate);
  // An empty object is enough, because the rate depends only on whether `inherited` is defined.
  const inherited = {} as NonNullable<TraditionalAccount['inherited']>;
  expect(traditionalWithdrawalPenaltyRate({ kind, inherited }, context)).toBe(0);
});

// IRS, "Exceptions to tax on early distributions": governmental 457(b) plans are not subject to it.
test('money out of a 457(b) plan costs nothing at any age', () => {
  // At 45 and without a retirement age, nothing but the plan type can lift the penalty.
  const context = { ownerAgeAttained: 45, ownerRetirementAge: null };
  expect(
    (['457b', '401k'] as const).map((employerPlanType) =>
      traditionalWithdrawalPenaltyRate({ kind: 'employer', employerPlanType }, context),
    ),
  ).toEqual([0, 0.1]);
});

test('an HSA may pay for anything from 65 on', () => {
  expect([64, 65].map(hsaNonQualifiedPenaltyRate)).toEqual([0.2, 0]);
});
