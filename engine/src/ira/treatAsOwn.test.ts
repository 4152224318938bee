/*
 * Checks when an inherited IRA counts as the spouse's own and when an account can be converted to
 * Roth, using accounts that have only the members the rules read.
 */
import { expect, test } from 'vitest';
import type { BalanceAccount } from '../model/balanceAccounts.ts';
import { isConvertibleToRoth } from './convertibleToRoth.ts';
import { annualOwnerTreatmentRoutingFromRows, isTreatAsOwnEffective } from './treatAsOwn.ts';

const account = (members: object) =>
  ({ id: 'ira', type: 'traditional', kind: 'ira', ...members }) as unknown as BalanceAccount;

// The routing says yes in each case, so the years decide: not yet in the year of death, and not at
// all for a death before 2020.
test.each([
  [2020, 2020, false],
  [2020, 2021, true],
  [2019, 2025, false],
])(
  'after a death in %d, an IRA counts as the spouse’s own in %d: %s',
  (ownerDeathYear, year, isOwn) => {
    const routing = annualOwnerTreatmentRoutingFromRows([
      { accountId: 'ira', ownerTreatment: true },
    ]);
    expect(isTreatAsOwnEffective(account({ inherited: { ownerDeathYear } }), year, routing)).toBe(
      isOwn,
    );
    expect(isTreatAsOwnEffective(account({}), year, routing)).toBe(false);
  },
);

test('an account with two answers has none', () => {
  const row = { accountId: 'ira', ownerTreatment: true };
  // Both rows say yes, but two rows are ambiguous, so the answer is false.
  expect(annualOwnerTreatmentRoutingFromRows([row, row])).toEqual(new Map([['ira', false]]));
});

// An employer account needs an owner aged 60, as 59 is not enough, or one who has reached the
// retirement age, as at 57.
test.each([
  [{}, undefined, true],
  [{ inherited: {} }, undefined, false],
  [{ type: 'roth' }, undefined, false],
  [{ kind: 'employer' }, undefined, false],
  [{ kind: 'employer' }, { ownerAgeAttained: 59, ownerRetirementAge: 62 }, false],
  [{ kind: 'employer' }, { ownerAgeAttained: 60, ownerRetirementAge: 62 }, true],
  [{ kind: 'employer' }, { ownerAgeAttained: 57, ownerRetirementAge: 57 }, true],
])('an account %j of %j can be converted: %s', (members, owner, isConvertible) => {
  expect(isConvertibleToRoth(account(members), owner)).toBe(isConvertible);
});
