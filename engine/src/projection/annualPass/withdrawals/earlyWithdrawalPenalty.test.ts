import { expect, test } from 'vitest';
import type { TraditionalAccount } from '../../../model/balanceAccounts.ts';
import {
  hsaNonQualifiedPenaltyRate,
  traditionalWithdrawalPenaltyRate,
} from './earlyWithdrawalPenalty.ts';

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
  const inherited = {} as NonNullable<TraditionalAccount['inherited']>;
  expect(traditionalWithdrawalPenaltyRate({ kind, inherited }, context)).toBe(0);
});

test('an HSA may pay for anything from 65 on', () => {
  expect([64, 65].map(hsaNonQualifiedPenaltyRate)).toEqual([0.2, 0]);
});
