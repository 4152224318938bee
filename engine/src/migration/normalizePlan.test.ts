/*
 * Runs stored documents through `normalizeCurrentPlan` and compares both the repaired document and
 * the list of repairs. The first tests cover the plan itself: when it is left alone, how spending
 * phases get their person and in which order repairs are listed. The later ones put account lists
 * into scenarios, both as operations and as older patches that are merged, since the two take
 * different paths through the code. Some go on to open the plan and apply its scenarios, because a
 * repair is of use only if they still fit afterwards.
 */
import { expect, test } from 'vitest';
import type { JsonRecord } from '../foundation/jsonValues.ts';
import { samplePlan } from '../model/testing/samplePlan.ts';
import { mutateOperations } from '../scenarios/applyOperations.ts';
import { applyLegacyScenarioPatch } from '../scenarios/legacyOverride.ts';
import { migratePlanToCurrent } from './migratePlan.ts';
import { normalizeCurrentPlan } from './normalizePlan.ts';
import { openedPlan, storedPlan, storedScenario } from './testing/storedPlan.ts';

/**
 * The first person is `ann` and the second `ben`. The order matters, because owners and ages that
 * are missing fall to the first.
 */
const { people } = samplePlan().household;
const joint = { ownerPersonId: null };
const phases = [{ fromAge: 75, multiplier: 0.8 }];

test('a document that needs nothing, or whose people cannot be read, is handed back itself', () => {
  // The account without an owner would be repaired if the people could be read, so these cases
  // show that unreadable people stop all repairs, not that there was nothing to do.
  const needy = { accounts: { ira: joint } };
  for (const changes of [
    {},
    { ...needy, household: null },
    { ...needy, household: { people: 'Ann and Ben' } },
    { ...needy, household: { people: [null, people[0]] } },
    { ...needy, household: { people: [{ ...people[0], id: '' }] } },
    { accounts: null, expenses: { phasesAgeOf: undefined } },
  ]) {
    const document = storedPlan(changes);
    const { raw, repairs } = normalizeCurrentPlan(document);
    // Checks identity, not just equal content: a document without changes must not be copied.
    expect(raw).toBe(document);
    expect(repairs).toEqual([]);
  }
});

test.each([
  { rule: 'silently without phases', count: 2, phases: [], named: 'ann', repairs: 0 },
  { rule: 'with a word where there are phases', count: 2, phases, named: 'ann', repairs: 1 },
  { rule: 'not in a plan of one person', count: 1, phases, named: null, repairs: 0 },
])('spending phases name the first person: $rule', ({ count, phases, named, repairs }) => {
  // The rule looks for a missing `phasesAgeOf` key, not for an undefined value, so this relies on
  // `storedPlan` leaving out a member that is given as undefined.
  const document = storedPlan({
    household: { people: people.slice(0, count) },
    expenses: { phases, phasesAgeOf: undefined },
  });
  const normalized = normalizeCurrentPlan(document);
  const { expenses } = document;
  expect(normalized.raw).toHaveProperty(
    'expenses',
    named === null ? expenses : { ...(expenses as JsonRecord), phasesAgeOf: named },
  );
  // `slice` turns the expected number into a list with that one repair or with none. Empty phases
  // are still given a person, but no figures depend on it, so nothing is reported.
  expect(normalized.repairs).toEqual(
    [{ kind: 'spendingPhasesPersonNamed', personId: 'ann' }].slice(0, repairs),
  );
});

test('repairs stand in the order of their rules, then of the accounts; a second run finds none', () => {
  const life = {
    kind: 'permanentLife',
    id: 'savings',
    name: 'Life',
    insured: 'ann',
    beneficiary: 'estate',
    annualPremium: 0,
    premiumMode: 'paidUp',
    deathBenefit: 100_000,
    cashValue: 0,
    cashValueMode: 'flatRate',
  };
  // The home takes the id of the savings account and the mortgage that of the Roth account, while
  // the policy above shares `savings` too. This one document therefore sets off every group of
  // repairs that the function joins.
  const document = storedPlan({
    accounts: { ira: joint, pension: joint, home: { id: 'savings' }, mortgage: { id: 'roth' } },
    insurance: [life],
    expenses: { phases, phasesAgeOf: undefined },
  });
  const { raw, repairs } = normalizeCurrentPlan(document);
  // The pension comes before the IRA because owners of guaranteed income are named in an earlier
  // pass. `savings` appears twice, first for the home and then for the policy, since policies
  // follow all accounts. The last repair has no `accountId`, hence false.
  expect(repairs.map((repair) => [repair.kind, 'accountId' in repair && repair.accountId])).toEqual(
    [
      ['guaranteedIncomeOwnerBackFilled', 'pension'],
      ['accountOwnerBackFilled', 'ira'],
      ['sharedIdSeparated', 'savings'],
      ['sharedIdSeparated', 'roth'],
      ['sharedIdSeparated', 'savings'],
      ['spendingPhasesPersonNamed', false],
    ],
  );
  expect(normalizeCurrentPlan(raw)).toEqual({ raw, repairs: [] });
  expect(normalizeCurrentPlan(raw).raw).toBe(raw);
  expect(migratePlanToCurrent(raw)).toMatchObject({ ok: true });
});

test('accounts in scenarios name the people of the plan, without a word', () => {
  const accountsOf = (ownerPersonId: string | null) =>
    storedPlan({ accounts: { pension: { ownerPersonId } } })['accounts'];
  const stored = accountsOf(null);
  const named = accountsOf('ann');
  const before = { present: true, value: stored };
  // `before` quotes the accounts that the operation replaces, so it needs the same repair as
  // `value`.
  const patches = [
    { accounts: stored },
    { operations: [{ op: 'set', path: '/accounts', before, value: stored }] },
  ];
  const scenarios = patches.map((patch) => ({ id: 'scenario', name: 'Scenario', patch }));
  const { raw, repairs } = normalizeCurrentPlan(storedPlan({ scenarios }));
  expect(raw).toMatchObject({
    scenarios: [
      { patch: { accounts: named } },
      { patch: { operations: [{ before: { present: true, value: named }, value: named }] } },
    ],
  });
  // Stays empty because the plan's own pension has an owner. Just the copies in the scenarios were
  // changed.
  expect(repairs).toEqual([]);
});

test.each([
  {
    rule: 'Ben lives longer',
    person: 1,
    planningAge: 100,
    buys: ['nonQualified', 'savings', 2055],
  },
  { rule: 'Ann dies early', person: 0, planningAge: 70, buys: ['qualified', 'ira', 2038] },
])('a scenario keeps what Ben buys in it where $rule', ({ person, planningAge, buys }) => {
  const [taxQualification, fundingAccountId, year] = buys;
  const purchase = { taxQualification, fundingAccountId, year, premium: 50_000 };
  // Changes the planning age of one person, in the scenario only. The purchase must be judged by
  // these lives: Ben has to reach 2055 in the first case, and Ann has to be gone by 2038 in the
  // second.
  const lives = people.map((one, index) =>
    index === person ? { ...one, longevity: { ...one.longevity, planningAge } } : one,
  );
  const plan = storedPlan();
  const { accounts } = storedPlan({ accounts: { annuity: { ownerPersonId: 'ben', purchase } } });
  // The accounts are written before the people on purpose. They must still be judged by the people
  // that the whole patch ends up with, not by those known when the first operation is reached.
  const written = [
    { op: 'set', path: '/accounts', value: accounts },
    { op: 'set', path: '/household/people', value: lives },
  ];
  const scenarios = [{ operations: written }, { accounts, household: { people: lives } }].map(
    (patch) => ({ id: 'scenario', name: 'Scenario', patch }),
  );
  expect(normalizeCurrentPlan({ ...plan, scenarios }).raw).toEqual({ ...plan, scenarios });
});

const inheritedIra = {
  ...samplePlan().accounts[3],
  id: 'late',
  name: 'Inherited IRA',
  inherited: { ownerDeathYear: 2020, decedentHadStartedRmds: false },
};
const boughtFrom = (fundingAccountId: string) => ({
  purchase: { year: 2030, premium: 50_000, fundingAccountId, taxQualification: 'qualified' },
});
const lumpSum = {
  lumpSumOffer: { amount: 100_000, electionYear: 2028 },
  lumpSumElection: { rolloverAccountId: 'ira' },
};

test.each<[repair: string, accounts: JsonRecord]>([
  ['accountOwnerBackFilled', { ira: joint }],
  ['lumpSumElectionDroppedSpouseTarget', { pension: lumpSum }],
  ['deferredAnnuityPurchaseStoodDown', { annuity: { startAge: 90, ...boughtFrom('ira') } }],
  ['annuityPremiumRetargeted', { late: inheritedIra, annuity: boughtFrom('late') }],
])('a scenario of a plan that needed %s still applies', (repair, accounts) => {
  // `before` is an exact copy of the plan's stored accounts and `value` differs from it in the
  // brokerage balance alone. The account in need of repair is thus the same in both, and is found
  // by its content.
  const before = storedPlan({ accounts })['accounts'];
  const value = storedPlan({ accounts: { ...accounts, brokerage: { balance: 5 } } })['accounts'];
  const scenarios = [
    storedScenario(6, [
      { op: 'set', path: '/accounts', before: { present: true, value: before }, value },
    ]),
    { id: 'older', name: 'Older', patch: { accounts: value } },
  ];
  const { plan, repairs } = openedPlan(storedPlan({ schemaVersion: 6, accounts, scenarios }));
  // One repair, although the same account is also settled in three lists inside the scenarios.
  expect(repairs).toMatchObject([{ kind: repair }]);
  // What both scenarios must lead to: the repaired plan with the new balance and no other
  // difference.
  const variant = {
    ...plan,
    accounts: plan.accounts.map((account) =>
      account.id === 'brokerage' ? { ...account, balance: 5 } : account,
    ),
  };
  const [envelope, override] = plan.scenarios.map(({ patch }) => patch);
  expect(mutateOperations(plan, envelope)).toMatchObject({ ok: true, plan: variant });
  expect(applyLegacyScenarioPatch(plan, override ?? {})).toEqual({ ok: true, plan: variant });
});

test('a scenario keeps what only it elects, for its own refusal to say what is wrong', () => {
  const { accounts } = storedPlan({ accounts: { ira: joint, pension: lumpSum } });
  const scenarios = [{ id: 'scenario', name: 'Scenario', patch: { accounts } }];
  // The plan needs an owner for its IRA but elects no lump sum. The scenario's pension is
  // therefore no copy of a plan account, and its election stays while the IRA beside it gets its
  // owner.
  const { plan } = openedPlan(storedPlan({ accounts: { ira: joint }, scenarios }));
  expect(plan.scenarios[0]?.patch).toEqual({
    accounts: storedPlan({ accounts: { pension: lumpSum } })['accounts'],
  });
});
