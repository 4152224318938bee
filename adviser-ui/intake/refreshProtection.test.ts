/*
 * Checks which accounts of a plan count as set by hand, given the decisions made in earlier
 * intakes. `intake` builds a session from short verdicts over one shared draft, and each row of
 * the table pairs such sessions with the entries expected for `PLAN`.
 */
import { expect, test } from 'vitest';
import type { IntakeCandidate } from '#archive-parser/records/intake/intakeSessionBody.ts';
import { protectedAccountsForPlan } from './refreshProtection.ts';

/**
 * The repeated "ira" shows that an account is reported once, and the order here is the order of
 * the expected entries.
 */
const PLAN = { accounts: [{ id: 'ira' }, { id: 'joint' }, { id: 'ira' }] };
/**
 * The accounts stand in another order than in `PLAN`, so a target must be resolved through the
 * draft: `accounts[1]` is "ira" here but "joint" there.
 */
const DRAFT = JSON.stringify({
  accounts: [{ id: 'joint' }, { id: 'ira' }],
  incomes: [{ id: 'w' }],
});

type Verdict = readonly [
  target: string,
  state: 'accepted' | 'rejected' | 'overridden',
  text?: string,
];

/**
 * The default override "1" is valid JSON but not a record, so it names no replacement account.
 * Approval times are compared as strings, so "2" is later than "1".
 */
const intake = (approvedAtIso: string, ...verdicts: readonly Verdict[]) => ({
  approvedAtIso,
  draftPlanJson: DRAFT,
  candidates: verdicts.map(
    ([target, state, overrideValue = '1']) =>
      ({ target, decision: { state, overrideValue } }) as unknown as IntakeCandidate,
  ),
});

const whole = (accountId: string) => ({ accountId });
const basis = (accountId: string) => ({ accountId, field: 'costBasis' });

// In the replacement case, overriding `accounts[0]` with the id "ira" concerns both "joint" and
// "ira", so both are protected. In the last case, accepting the whole account settles both scopes
// as unprotected, and the override of the same moment then wins for the cost basis alone.
test.each([
  ['a balance', [intake('1', ['accounts[1].balance', 'overridden'])], [whole('ira')]],
  ['a cost basis', [intake('1', ['accounts[0].costBasis', 'overridden'])], [basis('joint')]],
  ['both', [intake('1', ['accounts[0]', 'overridden'])], [whole('joint')]],
  ['an income', [intake('1', ['incomes[0]', 'overridden'])], []],
  ['another field', [intake('1', ['accounts[0].name', 'overridden'])], []],
  [
    'an account that takes the place of another',
    [intake('1', ['accounts[0]', 'overridden', '{"id":"ira"}'])],
    [whole('ira'), whole('joint')],
  ],
  [
    'a balance that a later intake accepted',
    [
      intake('2', ['accounts[1].balance', 'accepted']),
      intake('1', ['accounts[1].balance', 'overridden']),
    ],
    [],
  ],
  [
    'a balance that another one accepted at the same moment',
    [
      intake('1', ['accounts[1].balance', 'overridden']),
      intake('1', ['accounts[1].balance', 'accepted']),
    ],
    [whole('ira')],
  ],
  [
    'an account that was accepted, but for its cost basis',
    [intake('1', ['accounts[0]', 'accepted'], ['accounts[0].costBasis', 'overridden'])],
    [basis('joint')],
  ],
])('protects %s as it was set by hand', (_, sessions, entries) => {
  expect(protectedAccountsForPlan(sessions, PLAN)).toEqual(entries);
});

test('an intake that is not approved, or has no draft to read, protects nothing', () => {
  // Dropping `approvedAtIso` makes the intake an open one, while "{" is a draft that does not
  // parse.
  const { approvedAtIso: _, ...open } = intake('', ['accounts[0]', 'overridden']);
  const damaged = { ...intake('1', ['accounts[0]', 'overridden']), draftPlanJson: '{' };
  expect(protectedAccountsForPlan([open, damaged], PLAN)).toEqual([]);
  expect(protectedAccountsForPlan([intake('1', ['accounts[0]', 'overridden'])], {})).toEqual([]);
});
