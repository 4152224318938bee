/*
 * Times annualOwnerRmdPlan for two owners with an IRA and an employer account each, once with
 * requirements and once without. Both years share the same fixtures, which works because planning
 * only reads its input.
 */
import type { TraditionalAccount } from '../../model/balanceAccounts.ts';
import { packForYear } from '../../params/packForYear.ts';
import { rmdApplicablePlanForAccount } from './applicablePlan.ts';
import { annualOwnerRmdPlan } from './ownerRmdPlan.ts';

const people = [
  { id: 'ann', dob: '1955-03-01' },
  { id: 'ben', dob: '1957-08-01' },
];
const accounts = ['ann', 'ann', 'ben', 'ben'].map(
  (ownerPersonId, index): TraditionalAccount => ({
    id: `${index}`,
    name: 'Account',
    type: 'traditional',
    kind: index % 2 === 0 ? 'ira' : 'employer',
    ownerPersonId,
    annualReturnPct: null,
    balance: 400_000,
    annualContribution: 0,
  }),
);
const balances = accounts.map((account) => ({ account, balance: account.balance }));
const startOfYearBalance = new Map(accounts.map(({ id, balance }) => [id, balance]));
const personById = new Map(people.map((person) => [person.id, person]));

/**
 * Returns a function, so that planning runs when the benchmark is called and not while `benches`
 * is built. The call to packForYear is inside, so its cost counts too.
 */
const planOf = (year: number) => () =>
  annualOwnerRmdPlan({
    balances,
    startOfYearBalance,
    people,
    personById,
    stateOf: (id) => ({ ageAttained: year - (id === 'ann' ? 1955 : 1957), alive: true }),
    primaryPersonId: 'ann',
    followsOwnerRmdsThisYear: (account) => !('inherited' in account),
    applicablePlanForAccount: (account) => rmdApplicablePlanForAccount(account, 'ann'),
    deferredFirstRmdByApplicablePlan: new Map(),
    firstYearDeferrals: [],
    pack: packForYear(year).pack,
    year,
  });

/**
 * In 2035 the owners are 80 and 78. In 2026 they are 71 and 69, so no account gets as far as a
 * payment.
 */
export const benches = {
  "a couple's required distributions from four accounts": planOf(2035),
  "a couple's required distributions, before their first year": planOf(2026),
};
