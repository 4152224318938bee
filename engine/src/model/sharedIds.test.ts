/*
 * Checks how rows that share an id are grouped, which of them must take a new id, and how a stored
 * type becomes a channel. The groups from the first step go unchanged into `sharedIdRenames`,
 * which tells the keeper from the other members by object identity.
 */
import { expect, it } from 'vitest';
import {
  accountChannel,
  type IdChannel,
  policyChannel,
  sharedIdGroups,
  sharedIdRenames,
} from './sharedIds.ts';

const row = (id: string, channel: IdChannel | null) => ({ id, channel });
const account = (index: number, channel: IdChannel) => ({ collection: 'accounts', index, channel });
const policy = (index: number, channel: IdChannel) => ({ collection: 'insurance', index, channel });

it('groups the rows that would publish different figures under one id', () => {
  const accounts = [
    row('home', 'property'),
    row('cash', 'balance'),
    row('cash', 'balance'),
    row('pension', null),
    row('car', 'debt'),
    row('home', 'balance'),
    row('car', 'property'),
  ];
  const policies = [
    row('care', 'ltc'),
    row('home', 'permanentLife'),
    row('care', 'ltc'),
    row('pension', 'permanentLife'),
    row('cash', 'ltc'),
  ];
  const groups = sharedIdGroups(accounts, policies);
  // `cash` forms no group: its two accounts are both balance accounts, and its one `ltc` policy
  // sits in the other space. `pension` has one claim left, because the null channel is dropped.
  // For `home` the balance account at index 5 beats the earlier property; `car` has none, so its
  // first member keeps the id.
  expect(groups).toEqual([
    {
      id: 'home',
      space: 'balances',
      members: [account(0, 'property'), account(5, 'balance'), policy(1, 'permanentLife')],
      keeper: account(5, 'balance'),
    },
    {
      id: 'car',
      space: 'balances',
      members: [account(4, 'debt'), account(6, 'property')],
      keeper: account(4, 'debt'),
    },
    {
      id: 'care',
      space: 'ltcBenefits',
      members: [policy(0, 'ltc'), policy(2, 'ltc')],
      keeper: policy(0, 'ltc'),
    },
  ]);
  // The result is sorted across groups: the account at index 6 from `car` comes before the policy
  // at index 1 from `home`.
  expect(sharedIdRenames(groups)).toEqual([
    account(0, 'property'),
    account(6, 'property'),
    policy(1, 'permanentLife'),
    policy(2, 'ltc'),
  ]);
});

it('knows what a row of a stored plan publishes, whatever its type says', () => {
  // `toString` stands for names that a lookup in a plain object would find on its prototype.
  expect(['equityComp', 'debt', 'pension', 'toString', null].map(accountChannel)).toEqual([
    'balance',
    'debt',
    null,
    null,
    null,
  ]);
  expect(['ltc', 'term', undefined].map(policyChannel)).toEqual(['ltc', null, null]);
});
