/*
 * Checks through the keys which accounts share one required distribution, with each row varying a
 * single traditional IRA. Comparing keys covers the choice of plan and its text form together.
 */
import { expect, test } from 'vitest';
import type { BalanceAccount, TraditionalAccount } from '../../model/balanceAccounts.ts';
import { rmdApplicablePlanForAccount, rmdApplicablePlanKey } from './applicablePlan.ts';

const ira: TraditionalAccount = {
  id: 'a',
  name: 'A',
  type: 'traditional',
  kind: 'ira',
  ownerPersonId: 'ann',
  annualReturnPct: null,
  balance: 0,
  annualContribution: 0,
};
const employer: TraditionalAccount = { ...ira, kind: 'employer' };
const inherited = { ownerDeathYear: 2024, decedentHadStartedRmds: true };
const ofDecedent = { ...inherited, decedentId: 'dad' };

// Inherited IRAs share a key only if the decedent is stated, and then separately for traditional
// and Roth. An inherited employer plan keeps its own key even with a decedent, and so does a
// 403(b), which would be grouped if it were not inherited.
test.each<[BalanceAccount, string]>([
  [ira, '["owned-iras","ann"]'],
  [{ ...ira, ownerPersonId: null }, '["owned-iras","primary"]'],
  [{ ...employer, employerPlanType: '403b' }, '["403b-group","ann"]'],
  [{ ...employer, employerPlanType: '401k' }, '["employer-plan","a"]'],
  [employer, '["employer-plan","a"]'],
  [{ ...ira, type: 'roth' }, '["employer-plan","a"]'],
  [{ ...ira, inherited }, '["inherited-ira-account","ann","a"]'],
  [{ ...ira, inherited: ofDecedent }, '["inherited-iras","ann","dad","traditional"]'],
  [{ ...ira, type: 'roth', inherited: ofDecedent }, '["inherited-iras","ann","dad","roth"]'],
  [
    { ...employer, employerPlanType: '403b', inherited: ofDecedent },
    '["inherited-employer-plan","ann","a"]',
  ],
])('case %#: the account counts with %s', (account, key) => {
  expect(rmdApplicablePlanKey(rmdApplicablePlanForAccount(account, 'primary'))).toBe(key);
});
