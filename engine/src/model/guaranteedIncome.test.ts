/*
 * Checks pensions and annuities as records of the account schema, and then the two functions that
 * give the latest start age of an annuity. The sound contracts at the top are shared by the tests,
 * which copy them before changing a field.
 */
import { describe, expect, it, test } from 'vitest';
import { accountSchema } from './accounts.ts';
import {
  latestNonQlacQualifiedAnnuityStartAge,
  latestQlacAnnuityStartAge,
} from './guaranteedIncome.ts';

const common = { id: 'a', name: 'Contract', ownerPersonId: 'ann', annualReturnPct: null };
const pension = {
  ...common,
  type: 'pension',
  source: 'public',
  stateEligibility: { planSystemCode: 'KTRS' },
  startAge: 80,
  monthlyAmount: 2000,
  colaPct: 0,
  survivorPct: 50,
  lumpSumOffer: { amount: 300_000, electionYear: 2030 },
  lumpSumElection: { rolloverAccountId: 'ira' },
};
const annuity = {
  ...common,
  type: 'annuity',
  startAge: 95,
  monthlyAmount: 1000,
  colaPct: 2,
  taxablePct: 100,
  purchase: {
    year: 2030,
    premium: 150_000,
    fundingAccountId: 'ira',
    taxQualification: 'qualified',
    qlac: true,
  },
  payoutForm: { kind: 'periodCertain', certainYears: 10 },
};

test.each([pension, annuity])(
  'all that a contract can hold is kept, in its order: $type',
  (row) => {
    // With the keys reversed, the texts match only if parsing restores the order of the schema and
    // drops no field.
    const shuffled = Object.fromEntries(Object.entries(row).reverse());
    expect(JSON.stringify(accountSchema.parse(shuffled))).toBe(JSON.stringify(row));
  },
);

test.each([
  [pension, { startAge: 81 }],
  [pension, { startAge: 39 }],
  [pension, { startAge: 62.5 }],
  [annuity, { startAge: 96 }],
  [annuity, { payoutForm: { kind: 'jointSurvivor', survivorPct: 0 } }],
  [annuity, { payoutForm: { kind: 'cashRefund' } }],
])('a value out of its bounds is refused (%#)', (row, change) => {
  // Exactly one issue shows that the change alone is refused and the rest of the contract is
  // sound.
  expect(accountSchema.safeParse({ ...row, ...change }).error?.issues).toHaveLength(1);
});

describe('the latest start age of an annuity bought in a traditional account', () => {
  it.each([
    { born: 1950, bought: 2022, age: 73 },
    { born: 1950, bought: 2026, age: 76 },
    { born: 1955, bought: 2026, age: 74 },
    { born: 1962, bought: 2030, age: 76 },
  ])('is $age for an owner born in $born who buys in $bought', ({ born, bought, age }) => {
    // The later of two ages wins. Born in 1950 and buying in 2026, the owner is 76 at purchase,
    // which exceeds 73. Born in 1955, the owner is only 71, so 74 stands.
    expect(latestNonQlacQualifiedAnnuityStartAge(born, bought)).toBe(age);
  });

  it('is 85 for a longevity annuity, or 86 for an owner born in December', () => {
    expect([1, 11, 12].map(latestQlacAnnuityStartAge)).toEqual([85, 85, 86]);
  });
});
