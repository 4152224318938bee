import { expect, test } from 'vitest';
import type { Plan } from '#engine/model/plan.ts';
import { RETIRED_HOUSEHOLDS } from '#engine/projection/testing/retiredHouseholds.ts';
import { nobodyHasRothIra, peopleWithoutRothIra, rothIraGapSentence } from './rothIraGap.ts';

const { couple } = RETIRED_HOUSEHOLDS;

/**
 * The couple's plan with changed accounts. Accounts for which `change` returns null are left out.
 */
const withAccounts = (change: (account: Plan['accounts'][number]) => object | null): Plan =>
  ({
    ...couple,
    accounts: couple.accounts.flatMap((account) => {
      const changed = change(account);
      return changed ? [{ ...account, ...changed }] : [];
    }),
  }) as Plan;

test.each([
  ['nobody lacks one', () => ({}), [], false],
  [
    'a 401(k) counts as savings',
    ({ type, ownerPersonId }) => {
      if (type === 'roth' && ownerPersonId === 'cleo') return null;
      return type === 'traditional' ? { kind: 'employer' } : {};
    },
    ['cleo'],
    false,
  ],
  [
    'a Roth 401(k) is no place for a conversion',
    ({ type }) => (type === 'roth' ? { kind: 'employer' } : {}),
    ['ben', 'cleo'],
    true,
  ],
  [
    'who has nothing to convert needs none',
    ({ type }) => (type === 'traditional' ? { balance: 0 } : type === 'roth' ? null : {}),
    [],
    false,
  ],
] satisfies [string, Parameters<typeof withAccounts>[0], string[], boolean][])(
  '%s',
  (_, change, ids, isNobody) => {
    const plan = withAccounts(change);
    expect(peopleWithoutRothIra(plan).map(({ id }) => id)).toEqual(ids);
    expect(nobodyHasRothIra(plan)).toBe(isNobody);
  },
);

test.each([
  [['Sam'], "Sam has no Roth IRA, so nothing of Sam's savings can be converted."],
  [['Me'], 'You have no Roth IRA, so nothing of your savings can be converted.'],
  [['Me', 'Sam'], 'You and Sam have no Roth IRA, so nothing can be converted.'],
  [['Alex', 'Sam'], 'Alex and Sam have no Roth IRA, so nothing can be converted.'],
])('of %j it says "%s"', (names, sentence) => {
  expect(rothIraGapSentence(names.map((name) => ({ name })))).toBe(sentence);
});
